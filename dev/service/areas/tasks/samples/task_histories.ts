/** The history of a sample task: the steps that led to its current state. */
import type { Random } from '../../../data/random'
import type { Colleague } from '../../../data/staff'
import { HOUR, MINUTE } from '../../../time'
import type { Todo } from '../todo'
import { takeStep } from '../todo_steps'

export type TaskHistory =
  | 'open'
  /** Waits for approval. */
  | 'waiting'
  | 'given'
  | 'claimed'
  | 'reported'
  | 'blocked'
  | 'submitted'
  | 'refused'
  | 'unwanted'
  | 'accepted'
  | 'dropped'
  | 'done'
  | 'source'
  | 'system'

/**
 * The entries of `block` and `drop` are passed to takeStep as they are, as the body of the step,
 * so their keys have to be those of a request. The texts for `reject` are wrapped as `reason`
 * first.
 */
const REASONS = {
  block: [
    { reason: '等平台审核，客服说要两个工作日', reason_code: 'wait_platform' },
    { reason: '仓库在盘点，周三才能配合', reason_code: 'wait_colleague' },
    { reason: '让利超过一成，等老板拍板', reason_code: 'wait_boss' },
  ],
  drop: [
    { reason: '数据是上周的，货昨天已经到仓', reason_code: 'data_wrong' },
    { reason: '大促报名已经锁价，现在改不了', reason_code: 'timing_wrong' },
    { reason: '和前天那条是同一件事', reason_code: 'duplicate' },
  ],
  reject: ['还差截图，补上再交', '只改了一家店，另一家也要改'],
}
const EVIDENCE = ['后台截图已发群里', '单号 1688-{day}', '改前 3.2 元，改后 2.9 元']

export interface HistoryDeps {
  readonly random: Random
  readonly worker: Colleague
  readonly boss: Colleague
  readonly result: string
  readonly now: number
}

/** Carries out the steps of a task's history, at random times between its creation and now. */
export function playHistory(todo: Todo, history: TaskHistory, deps: HistoryDeps) {
  const { random, worker, boss, result, now } = deps
  let at = todo.createdAt
  const step = (action: string, by: Colleague, body = {}) => {
    // Takes at most a third of the time that is left, so that a task created before now gets no
    // step in the future. With 90 minutes left, a drawn 400 minutes shrinks to 30, and the next
    // step can take up to 20 of the remaining 60.
    at += Math.min(random.integer(20, 600) * MINUTE, (now - at) / 3)
    takeStep(todo, action, by, at, body)
  }
  const evidence = () =>
    random.pick(EVIDENCE).replace('{day}', String(random.integer(10_000, 99_999)))

  if (history === 'open' || history === 'waiting') return
  todo.owner = worker
  if (history === 'given') return
  step('claim', worker)
  if (history === 'claimed') return
  if (history === 'blocked') step('block', worker, random.pick(REASONS.block))
  else if (history === 'unwanted' || history === 'dropped')
    step('drop', worker, random.pick(REASONS.drop))
  else if (history !== 'source' && history !== 'system')
    step('report', worker, { note: result, evidence: random.happens(0.6) ? evidence() : '' })
  if (history === 'submitted' || history === 'refused' || history === 'accepted')
    step('submit', worker, { note: result })
  if (history === 'refused') step('reject', boss, { reason: random.pick(REASONS.reject) })
  // Confirmed work has to be resolved by the source system before the boss can accept it, so this
  // step stands before `accept`.
  if (history === 'accepted' && todo.syncing) step('sync-resolve', boss, { result: 'effective' })
  // For `dropped`, the boss accepts the request to drop the task, not finished work.
  if (history === 'accepted' || history === 'dropped') step('accept', boss)
  if (history === 'done' || history === 'source' || history === 'system') {
    const updatedAt = at + Math.min(5 * HOUR, (now - at) / 3)
    Object.assign(todo, { status: 'done', closedBy: history, updatedAt })
  }
}

export const OPEN_HISTORIES: readonly TaskHistory[] = [
  'open',
  'waiting',
  'given',
  'claimed',
  'reported',
  'blocked',
  'submitted',
  'refused',
  'unwanted',
]
/** Histories after which the work can be submitted. */
export const UNSUBMITTED_HISTORIES: readonly TaskHistory[] = [
  'claimed',
  'given',
  'reported',
  'refused',
]
/**
 * writeTodos walks through this list by position, so the repeated entry makes three of seven ended
 * tasks accepted ones over a full round.
 */
export const ENDED_HISTORIES: readonly TaskHistory[] = [
  'accepted',
  'accepted',
  'accepted',
  'done',
  'dropped',
  'source',
  'system',
]
