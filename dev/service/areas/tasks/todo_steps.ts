/** The steps that a task can take: from which status, by whom, and to which status. */
import { lookup, str } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import type { Colleague } from '../../data/staff'
import { stamp } from '../../time'
import { isEnded } from './todo'
import type { Status, Todo, TodoRow } from './todo'

export const STATUS_LABELS: Readonly<Record<Status, string>> = {
  open: '待接单',
  in_progress: '办理中',
  blocked: '卡住了',
  check: '待验收',
  done: '已办结',
  dropped: '不办了',
}

/**
 * `doer`: the owner and all supervisors. `giver`: the person who assigned the task and all
 * supervisors.
 */
export type Who = 'anybody' | 'owner' | 'doer' | 'giver' | 'supervisor'

interface StepRule {
  readonly from: readonly Status[]
  readonly to: Status | null
  readonly who: Who
  /** The step's name in the task's history. */
  readonly label: string
}

const step = (from: string, to: Status | null, who: Who, label: string): StepRule => ({
  from: from.split(' ') as Status[],
  to,
  who,
  label,
})

const UNENDED = 'open in_progress blocked'

export const STEPS: Readonly<Record<string, StepRule>> = {
  approve: step('open', null, 'supervisor', '批准'),
  claim: step('open', 'in_progress', 'anybody', '接单'),
  report: step('in_progress blocked', null, 'owner', '回报进展'),
  submit: step('open in_progress', 'check', 'doer', '提交验收'),
  block: step('open in_progress', 'blocked', 'owner', '标为卡住'),
  resume: step('blocked', 'in_progress', 'owner', '继续办'),
  drop: step(UNENDED, 'check', 'owner', '申请不办'),
  nudge: step(UNENDED, null, 'giver', '催办'),
  assign: step(UNENDED, 'open', 'giver', '改派'),
  accept: step('check', 'done', 'supervisor', '验收通过'),
  reject: step('open check', 'in_progress', 'supervisor', '退回'),
  skip: step(UNENDED, 'dropped', 'supervisor', '定为不做'),
  reopen: step('done dropped', 'in_progress', 'supervisor', '重新打开'),
  'sync-resolve': step('in_progress', null, 'supervisor', '人工接管'),
}

/** Sets the status of the rows that `isMeant` selects, after a step of the whole task. */
function moveRows({ rows }: Todo, status: TodoRow['status'], isMeant: (row: TodoRow) => boolean) {
  for (const row of rows.filter(isMeant)) {
    row.status = status
    row.revision += 1
  }
}

/** Further changes that a step makes. Some replace the status that `STEPS` sets. */
const EFFECTS: Readonly<Record<string, (todo: Todo, by: Colleague, body: Rec) => void>> = {
  approve: (todo) => void (todo.unapproved = false),
  claim: (todo, by) => void (todo.owner = by),
  submit(todo, by) {
    todo.owner ??= by
    todo.checking = 'submit'
    if (!todo.confirmed) return
    todo.syncing = true
    todo.status = 'in_progress'
  },
  drop: (todo) => void (todo.checking = 'drop'),
  accept(todo) {
    const dropped = todo.checking === 'drop'
    todo.closedBy = dropped ? 'drop' : 'accept'
    todo.status = dropped ? 'dropped' : 'done'
    moveRows(todo, todo.status, (row) => !isEnded(row))
  },
  skip(todo) {
    todo.closedBy = 'drop'
    moveRows(todo, 'dropped', (row) => !isEnded(row))
  },
  reject(todo) {
    todo.checking = null
    // A task that is rejected instead of approved is dropped.
    if (todo.unapproved) {
      todo.unapproved = false
      todo.status = 'dropped'
      todo.closedBy = 'drop'
      moveRows(todo, 'dropped', () => true)
      return
    }
    moveRows(todo, 'in_progress', ({ status }) => status === 'check')
  },
  reopen(todo) {
    todo.closedBy = todo.checking = null
    if (!todo.owner) todo.status = 'open'
    moveRows(todo, 'in_progress', isEnded)
  },
  'sync-resolve'(todo, _, { result }) {
    todo.syncing = false
    if (result === 'effective') todo.status = 'check'
    else todo.checking = null
  },
}

const textOf = (value: unknown) => str(value)?.trim() ?? ''

export function writeTrail(
  todo: Todo,
  action: string,
  label: string,
  by: Colleague,
  at: number,
  body: Rec,
) {
  todo.updatedAt = at
  todo.trail.push({
    id: todo.trail.length + 1,
    action,
    action_label: label,
    actor: by,
    actor_name: by.name,
    note: textOf(body.note) || textOf(body.reason),
    reason_code: textOf(body.reason_code),
    evidence: textOf(body.evidence),
    acted_on: textOf(body.acted_on),
    at: stamp(at),
  })
}

/** Carries out a step. The caller has checked that the person may take it. */
export function takeStep(todo: Todo, action: string, by: Colleague, at: number, body: Rec = {}) {
  const { to = null, label = action } = lookup(STEPS, action) ?? {}
  todo.status = to ?? todo.status
  lookup(EFFECTS, action)?.(todo, by, body)
  writeTrail(todo, action, label, by, at, body)
}

/** Whether the task's state allows this step. The person's rights are checked elsewhere. */
export function isReady(todo: Todo, action: string) {
  const from = lookup(STEPS, action)?.from
  if (!from?.includes(todo.status)) return false
  if (todo.syncing !== (action === 'sync-resolve')) return false
  if (action === 'submit' && todo.rows.length > 0) return false
  if (action === 'nudge' && todo.tier === 'info') return false
  if (action === 'reject') return todo.unapproved === (todo.status === 'open')
  return isEnded(todo) || todo.unapproved === (action === 'approve')
}
