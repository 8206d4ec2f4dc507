/** The board of a team: what presses, who has how much in hand, and how much was finished. */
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

/** Somebody asks not to do the task: accepting means to agree. */
export const isDropRequest = ({ checkKind }: { readonly checkKind: string | null }): boolean =>
  checkKind === 'drop'

/** What the service allows the viewer to do. */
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
    /** The list that it belongs to. */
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
  /** In percent, as the service works it out. */
  rate: num,
  /** Ended without a report; they don't count for the rate. */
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
/** Null for what the service didn't say; that never counts as none. */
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
  /** The day of its data; empty when the service names none. */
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

/** Nobody has it yet. */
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
