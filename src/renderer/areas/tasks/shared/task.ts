/** A piece of work that somebody has to do, as the service keeps it. */
import {
  allEntries,
  nonBlank,
  idOf,
  isObj,
  validEntries,
  list,
  num,
  obj,
  str,
} from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { from, shape, text, trimmed, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { cardRowsOf } from './card_rows'
import { tieredOf, tierStatus } from './tiers'
import type { Tiered } from './tiers'

/** One step of what was done on a task. */
const trailEntry = shape(
  {},
  {
    action: text,
    label: from('action_label', text),
    /** A name, or a record that has one. */
    actor: (value) => text(value) || text(obj(value)?.name),
    actorName: text,
    note: trimmed,
    at: text,
    code: from('reason_code', (value) => text(value) || null),
    evidence: trimmed,
    /** The day on which the work was done. */
    actedOn: text,
  },
)
export type TrailEntry = Accepted<typeof trailEntry>

/** One of the tasks into which a task was split. */
const childOf = shape({ id: idOf }, { title: text, status: from('status_label', text) })

const readTask = shape(
  {
    id: num,
    title: str,
    detail: str,
    /** open, in_progress, blocked, check; done and dropped once it has ended. */
    status: str,
    /** What the service lets the person do with it. */
    actions: (value) => (Array.isArray(value) ? list(value) : null),
  },
  {
    statusLabel: text,
    /** Where supervisors see it stand. */
    stage: text,
    stageLabel: text,
    /** For how many days nothing has happened. */
    idleDays: num,
    /** The kind of work, in the service's words. */
    module: text,
    source: str,
    sourceLabel: text,
    /** Where the system that it came from shows it: a web link, or a page of the analysis site. */
    detailUrl: (value) => trimmed(value) || null,
    urgency: text,
    urgencyLabel: text,
    companyId: text,
    companyName: text,
    /** Null where it is about no shop. */
    shopCode: nonBlank,
    shopName: nonBlank,
    /** Why a shop has no name here. */
    shopNameReason: str,
    shopNameMissing: isTrue,
    customerId: (value) => str(value) ?? num(value),
    /** Empty while nobody has it. */
    ownerName: from('owner', (value) => text(obj(value)?.name)),
    ownerIsMe: isTrue,
    createdAt: text,
    updatedAt: text,
    dueDate: text,
    overdueDays: num,
    /** By the day alone, as supervision counts it: so what is only for information can be late too. */
    pastDue: from('overdue', isTrue),
    canReport: isTrue,
    canApprove: isTrue,
    /** Whether a boss has to agree before anybody begins, and has. */
    needApproval: isTrue,
    approved: isTrue,
    /** It was handed in, and waits for acceptance. */
    reported: isTrue,
    /** What acceptance would mean: "drop" to agree that it isn't done. */
    checkKind: text,
    /** "pending" while the system that it came from hasn't confirmed what was done. */
    syncState: text,
    /** An order of the AI, to be carried out. */
    aiExec: isTrue,
    /** Whether it is handled row by row. Lists tell that without the rows. */
    hasRows: isTrue,
    rows: cardRowsOf,
    rowProgress: shape({}, { total: num, done: num, check: num }),
    cardCategory: text,
    /** What has to be said besides when it is handed in. */
    needRecall: isTrue,
    recallTrigger: str,
    needOutcome: isTrue,
    needClearance: isTrue,
    doneAt: text,
    /** Why it wasn't done. */
    reason: text,
    closeWay: text,
    closeWayLabel: text,
    recheckLabel: trimmed,
    /** Only of a task that was read by itself. */
    trail: from('timeline', (value): readonly TrailEntry[] => validEntries(value, trailEntry)),
    children: (value) => validEntries(value, childOf),
  },
)

/** With its tier and whether it is late settled, so that all screens say the same. */
export interface Task extends Accepted<typeof readTask>, Tiered {}

/** Of tasks that are still to be done, and of ended ones. */
export const OPEN_STATUSES = 'open,in_progress,blocked,check'
export const ENDED_STATUSES = 'done,dropped'

export function taskOf(raw: unknown): Task | null {
  const task = readTask(raw)
  return task && Object.freeze({ ...task, ...tieredOf(raw as Rec) })
}

export interface TaskPage {
  readonly items: readonly Task[]
  readonly total: number
  /** By status, as the service counts. */
  readonly counts: Rec
  readonly next: string | null
}

/** One task that can't be read spoils the page: better a failure than a list that lacks something. */
export function taskPageOf(raw: unknown): TaskPage | null {
  const items = isObj(raw) ? allEntries(raw.items, taskOf) : null
  if (!isObj(raw) || items === null) return null
  return {
    items,
    total: num(raw.total) ?? items.length,
    counts: obj(raw.counts) ?? {},
    next: nonBlank(raw.next_cursor),
  }
}

export const isEnded = ({ status }: Pick<Task, 'status'>) =>
  ENDED_STATUSES.split(',').includes(status)

export const isUrgent = ({ urgency }: Task) => urgency === 'urgent'

/** Nobody is nudged about what is only for information, whatever the service grants. */
export const canDo = (task: Task, action: string): boolean =>
  !(action === 'nudge' && task.tier === 'info') && task.actions.includes(action)

/** Whether its owner may hand it in, also without ever having claimed it. */
export const canSubmit = ({ ownerIsMe, status, syncState, reported, hasRows }: Task) =>
  ownerIsMe &&
  (status === 'open' || status === 'in_progress') &&
  syncState !== 'pending' &&
  !reported &&
  !hasRows

/** Whether it waits for acceptance, by somebody who may give it. */
export const canCheck = (task: Task) =>
  (task.status === 'check' || task.reported) && canDo(task, 'done')

export const taskNumber = ({ id }: Pick<Task, 'id'>) => `T-${id}`

export const statusText = (task: Task): string => tierStatus(task, task.statusLabel || task.status)

export const ownerText = ({ ownerName }: Task): string => ownerName || '未分配'

export function shopText({ shopCode, shopName, shopNameReason }: Task): string {
  if (shopCode === null) return '不分店'
  return shopName ?? shopNameReason ?? '店铺名称缺数'
}

export const sourceText = ({ sourceLabel }: Task): string => sourceLabel || '来源缺数'

export const dueText = ({ dueDate }: Task): string => dueDate || '未设期限'

/** The longest evidence that is handed on, in characters. */
export const EVIDENCE_MAX = 1000

export const latestEvidence = (trail: readonly TrailEntry[]): string | null =>
  trail.findLast(({ evidence }) => evidence !== '')?.evidence.slice(0, EVIDENCE_MAX) ?? null
