/** Reads the supervision board: groups of tasks, workload per person, and counts. */
import { dateOnly } from '../../../../core/tools/days'
import { nonBlank, isObj, validEntries, num, obj, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { shape, text, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { taskOf } from '../../tasks/shared/task'
import type { Task } from '../../tasks/shared/task'
import { checkProgramOf } from './program_check'
import type { ProgramCheck } from './program_check'

const personOf = shape({ id: num, name: nonBlank })

/** Whether the owner asks to drop the task. Accepting the task then means agreeing to drop it. */
export const isDropRequest = ({ checkKind }: { readonly checkKind: string | null }): boolean =>
  checkKind === 'drop'

/** The actions that the service allows the user on a task. */
export type Allowed = Readonly<Record<string, boolean>>
export const allowedOf = (value: unknown): Allowed =>
  Object.fromEntries(Object.entries(obj(value) ?? {}).map(([key, may]) => [key, may === true]))

const readItem = shape(
  { id: num, title: nonBlank },
  {
    companyId: text,
    companyName: text,
    shopCode: nonBlank,
    shopName: nonBlank,
    owner: personOf,
    /** The name of the task's list. */
    module: text,
    fromText: text,
    urgency: text,
    status: text,
    stage: text,
    stageLabel: text,
    dispatchedAt: text,
    days: num,
    deadline: dateOnly,
    overdue: isTrue,
    overdueDays: (value) => num(value) ?? 0,
    blockReason: nonBlank,
    submitNote: nonBlank,
    dropReason: nonBlank,
    checkKind: nonBlank,
    idleDays: num,
    can: allowedOf,
  },
)
export type BoardItem = Accepted<typeof readItem> & { readonly program: ProgramCheck }

export function boardItemOf(raw: unknown): BoardItem | null {
  const item = readItem(raw)
  return item && { ...item, program: checkProgramOf(raw as Rec) }
}

const COUNTERS = {
  doing: num,
  overdue: num,
  check: num,
  weekClosed: num,
  weekGiven: num,
  weekGivenClosed: num,
  /** Completion rate in percent, as computed by the service. */
  rate: num,
  /** Tasks closed without a report; `rate` leaves them out. */
  directClosed: num,
}
const readPerson = shape({ person: personOf }, { companyId: text, companyName: text, ...COUNTERS })

function personRowOf(raw: unknown) {
  const row = readPerson(raw)
  return row && { ...row, id: row.person.id, name: row.person.name }
}
export type PersonRow = NonNullable<ReturnType<typeof personRowOf>>

const countsOf = shape(
  {},
  { open: num, overdue: num, stuck: num, check: num, closedToday: num, weekAccepted: num },
)
/** A count is null if the service didn't send it, so that "unknown" is never shown as 0. */
export type BoardCounts = Accepted<typeof countsOf>

export interface FocusGroup {
  readonly key: string
  readonly label: string
  readonly items: readonly BoardItem[]
}

const groupOfBoard = (raw: unknown): FocusGroup | null =>
  isObj(raw)
    ? { key: text(raw.key), label: text(raw.label), items: validEntries(raw.items, boardItemOf) }
    : null

const companyOf = shape({ id: nonBlank, name: nonBlank })

export interface DubanBoard {
  /** The date of the data; empty if the service sends a text without one. */
  readonly today: string
  readonly focus: readonly FocusGroup[]
  readonly counts: BoardCounts
  readonly people: readonly PersonRow[]
  readonly companies: readonly Accepted<typeof companyOf>[]
}

export function parseBoard(raw: unknown): DubanBoard | null {
  const board = obj(raw)
  if (!Array.isArray(board?.focus) || !Array.isArray(board.people) || str(board.today) === null)
    return null
  return {
    today: dateOnly(board.today),
    focus: validEntries(board.focus, groupOfBoard),
    counts: countsOf(obj(board.counts) ?? {}) as BoardCounts,
    people: validEntries(board.people, personRowOf),
    companies: validEntries(board.companies, companyOf),
  }
}

export const groupOf = (board: DubanBoard | null, key: string): readonly BoardItem[] =>
  board?.focus.find((group) => group.key === key)?.items ?? []

/** A task without an owner. */
export type PoolTask = Pick<
  Task,
  | 'id'
  | 'title'
  | 'module'
  | 'companyId'
  | 'companyName'
  | 'shopCode'
  | 'shopName'
  | 'urgency'
  | 'status'
  | 'dueDate'
  | 'createdAt'
  | 'actions'
  | 'needApproval'
  | 'approved'
>
export const poolTasksOf = (value: unknown): PoolTask[] => validEntries(value, taskOf)

export const shopTextOf = ({ shopName, shopCode }: Pick<BoardItem, 'shopName' | 'shopCode'>) =>
  shopName ?? (shopCode === null ? '不分店铺' : '店铺名称缺数')
