/** A task as the service sends it, with the texts that all screens use for it. */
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

/** An entry in the history of a task, such as a report or a rejection. */
const trailEntry = shape(
  {},
  {
    action: text,
    label: from('action_label', text),
    /** Sent as a name, or as a record with a name. */
    actor: (value) => text(value) || text(obj(value)?.name),
    actorName: text,
    note: trimmed,
    at: text,
    code: from('reason_code', (value) => text(value) || null),
    evidence: trimmed,
    /** The day on which the work was done, which can be earlier than `at`. */
    actedOn: text,
  },
)
export type TrailEntry = Accepted<typeof trailEntry>

/** A subtask of a task that was split. */
const childOf = shape({ id: idOf }, { title: text, status: from('status_label', text) })

const readTask = shape(
  {
    id: num,
    title: str,
    detail: str,
    /** open, in_progress, blocked or check; done or dropped once the task has ended. */
    status: str,
    /** The actions that the service allows the user to take. */
    actions: (value) => (Array.isArray(value) ? list(value) : null),
  },
  {
    statusLabel: text,
    /** The stage on the supervision screens, such as `pool` or `rejected`. */
    stage: text,
    stageLabel: text,
    /** Days since the last change. */
    idleDays: num,
    /** The kind of work, such as 催账. */
    module: text,
    source: str,
    sourceLabel: text,
    /** Link to the task in its source system: a web address, or a path on the analysis site. */
    detailUrl: (value) => trimmed(value) || null,
    urgency: text,
    urgencyLabel: text,
    companyId: text,
    companyName: text,
    /** Null if the task isn't about a shop. */
    shopCode: nonBlank,
    shopName: nonBlank,
    /** Why the shop's name is missing. */
    shopNameReason: str,
    shopNameMissing: isTrue,
    customerId: (value) => str(value) ?? num(value),
    /** Empty while the task is unassigned. */
    ownerName: from('owner', (value) => text(obj(value)?.name)),
    ownerIsMe: isTrue,
    createdAt: text,
    updatedAt: text,
    dueDate: text,
    overdueDays: num,
    /**
     * Whether the due date has passed. Unlike `overdue`, this includes tasks of tier `info` (知会),
     * as the supervision screens count those, too.
     */
    pastDue: from('overdue', isTrue),
    canReport: isTrue,
    canApprove: isTrue,
    /** Whether the task needs approval before work begins. Still true once it is approved. */
    needApproval: isTrue,
    approved: isTrue,
    /** Submitted, and waiting for acceptance. */
    reported: isTrue,
    /** The kind of request that waits for acceptance: "drop" is a request not to do the task. */
    checkKind: text,
    /** "pending" while the submitted work waits for confirmation by the source system. */
    syncState: text,
    /** Whether the task is an AI execution order (AI 执行单). */
    aiExec: isTrue,
    /** Whether the task is handled row by row. Also set in lists, where `rows` is empty. */
    hasRows: isTrue,
    rows: cardRowsOf,
    rowProgress: shape({}, { total: num, done: num, check: num }),
    cardCategory: text,
    /** Whether a report needs a record of the attempt to win back the customer (召回). */
    needRecall: isTrue,
    /** Why the customer has to be won back, such as `churn`. */
    recallTrigger: str,
    /** Whether a report needs the outcome of talking to the customer. */
    needOutcome: isTrue,
    /** Whether a report needs a record of what happens to unsold stock. */
    needClearance: isTrue,
    doneAt: text,
    /** Why the task was dropped. */
    reason: text,
    closeWay: text,
    closeWayLabel: text,
    recheckLabel: trimmed,
    /** The task's history. Empty in lists, as the service sends it only with a single task. */
    trail: from('timeline', (value): readonly TrailEntry[] => validEntries(value, trailEntry)),
    /** The subtasks. Empty in lists, as the service sends them only with a single task. */
    children: (value) => validEntries(value, childOf),
  },
)

/** A task with the tier and `overdue` worked out as in `tiers.ts`, so that all screens agree. */
export interface Task extends Accepted<typeof readTask>, Tiered {}

/** The `status` parameter for unfinished tasks. */
export const OPEN_STATUSES = 'open,in_progress,blocked,check'
/** The `status` parameter for ended tasks. */
export const ENDED_STATUSES = 'done,dropped'

export function taskOf(raw: unknown): Task | null {
  const task = readTask(raw)
  return task && Object.freeze({ ...task, ...tieredOf(raw as Rec) })
}

export interface TaskPage {
  readonly items: readonly Task[]
  readonly total: number
  /** Number of tasks by status, as counted by the service. */
  readonly counts: Rec
  readonly next: string | null
}

/** Null if any task is malformed: an error is better than a list with missing tasks. */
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

/**
 * Whether the user can take this action. Nudging (催办) is never possible for tasks of tier `info`,
 * even if the service allows it.
 */
export const canDo = (task: Task, action: string): boolean =>
  !(action === 'nudge' && task.tier === 'info') && task.actions.includes(action)

/** Whether the user owns the task and can submit it for acceptance, even without claiming it. */
export const canSubmit = ({ ownerIsMe, status, syncState, reported, hasRows }: Task) =>
  ownerIsMe &&
  (status === 'open' || status === 'in_progress') &&
  syncState !== 'pending' &&
  !reported &&
  !hasRows

/** Whether the task is waiting for acceptance (验收) and the user can accept it. */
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

/** Maximum length of the evidence that is passed to the assistant, in characters. */
export const EVIDENCE_MAX = 1000

export const latestEvidence = (trail: readonly TrailEntry[]): string | null =>
  trail.findLast(({ evidence }) => evidence !== '')?.evidence.slice(0, EVIDENCE_MAX) ?? null
