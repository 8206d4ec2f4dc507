/** A piece of work that somebody has to do, as the service keeps it. */
import { every, filled, isObj, kept, num, obj, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { overdueOf, tierLabelOf, tierOf, tierStatus } from './tiers'
import type { Tier } from './tiers'

/**
 * The service's record as it came, so that each screen reads the fields it needs, with those that
 * all rely on checked and settled.
 */
export type TodoTask = Rec & {
  readonly id: number
  readonly title: string
  readonly detail: string
  /** open, in_progress, blocked, check; done and dropped once it has ended. */
  readonly status: string
  /** What the service lets the person do with it. */
  readonly actions: readonly unknown[]
  readonly tier: Tier
  readonly tier_label: string
  readonly overdue: boolean
}

/** Of tasks that are still to be done, and of ended ones. */
export const OPEN_STATUSES = 'open,in_progress,blocked,check'
export const ENDED_STATUSES = 'done,dropped'

export function taskOf(raw: unknown): TodoTask | null {
  if (!isObj(raw)) return null
  const { id, title, detail, status, actions } = raw
  const isWhole =
    num(id) !== null && [title, detail, status].every((each) => typeof each === 'string')
  if (!isWhole || !Array.isArray(actions)) return null
  return Object.freeze({
    ...raw,
    tier: tierOf(raw),
    tier_label: tierLabelOf(raw),
    overdue: overdueOf(raw),
  }) as TodoTask
}

export interface TodoTaskPage {
  readonly items: readonly TodoTask[]
  readonly total: number
  /** By status, as the service counts. */
  readonly counts: Rec
  readonly next: string | null
}

/** One task that can't be read spoils the page: better a failure than a list that lacks something. */
export function taskPageOf(raw: unknown): TodoTaskPage | null {
  const items = isObj(raw) ? every(raw.items, taskOf) : null
  if (!isObj(raw) || items === null) return null
  return {
    items,
    total: num(raw.total) ?? items.length,
    counts: obj(raw.counts) ?? {},
    next: filled(raw.next_cursor),
  }
}

export const isEnded = ({ status }: Pick<TodoTask, 'status'>) =>
  ENDED_STATUSES.split(',').includes(status)

export const isUrgent = ({ urgency }: TodoTask) => urgency === 'urgent'

/** Nobody is nudged about what is only for information, whatever the service grants. */
export const canDo = (task: TodoTask, action: string): boolean =>
  !(action === 'nudge' && task.tier === 'info') && task.actions.includes(action)

export const canReport = ({ can_report }: TodoTask) => can_report === true

/** Whether its owner may hand it in, also without ever having claimed it. */
export const canSubmit = ({ owner_is_me, status, sync_state, reported, has_rows }: TodoTask) =>
  owner_is_me === true &&
  (status === 'open' || status === 'in_progress') &&
  sync_state !== 'pending' &&
  reported !== true &&
  has_rows !== true

/** Whether it waits for acceptance, by somebody who may give it. */
export const canCheck = (task: TodoTask) =>
  (task.status === 'check' || task.reported === true) && canDo(task, 'done')

export const taskNumber = ({ id }: Pick<TodoTask, 'id'>) => `T-${id}`

export const statusText = (task: TodoTask): string =>
  tierStatus(task, text(task.status_label) || task.status)

export const ownerText = ({ owner }: TodoTask): string => text(obj(owner)?.name) || '未分配'

export function shopText({ shop_code, shop_name, shop_name_reason }: TodoTask): string {
  if (!filled(shop_code)) return '不分店'
  return str(shop_name) ?? str(shop_name_reason) ?? '店铺名称缺数'
}

export const sourceText = ({ source_label }: TodoTask): string => text(source_label) || '来源缺数'

export const dueText = ({ due_date }: TodoTask): string => text(due_date) || '未设期限'

/** One step of what was done on a task. */
export interface TrailEntry {
  readonly action: string
  readonly label: string
  readonly actor: string
  readonly note: string
  readonly at: string
  readonly code: string | null
  readonly evidence: string
  /** The day on which the work was done. */
  readonly actedOn: string
}

const trailEntry = (raw: unknown): TrailEntry | null =>
  isObj(raw)
    ? Object.freeze({
        action: text(raw.action),
        label: text(raw.action_label),
        actor: text(obj(raw.actor)?.name),
        note: text(raw.note).trim(),
        at: text(raw.at),
        code: text(raw.reason_code) || null,
        evidence: text(raw.evidence).trim(),
        actedOn: text(raw.acted_on),
      })
    : null

export const trailOf = (task: unknown): TrailEntry[] => kept(obj(task)?.timeline, trailEntry)

/** The longest evidence that is handed on, in characters. */
export const EVIDENCE_MAX = 1000

export const latestEvidence = (trail: readonly TrailEntry[]): string | null =>
  trail.findLast(({ evidence }) => evidence !== '')?.evidence.slice(0, EVIDENCE_MAX) ?? null
