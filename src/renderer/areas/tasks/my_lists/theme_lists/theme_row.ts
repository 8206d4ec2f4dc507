/** A row of a theme list: a business object, such as a customer or an item, with its tasks. */
import {
  allEntries,
  countOrNull,
  nonBlank,
  bool,
  idOf,
  isObj,
  validEntries,
  list,
  num,
  obj,
  isOneOf,
  lookup,
  str,
} from '../../../../../core/tools/readers'
import type { Rec } from '../../../../../core/tools/readers'
import { shape, text, isTrue } from '../../../../../core/tools/shapes'
import type { Accepted } from '../../../../../core/tools/shapes'
import { tieredOf, tierStatus } from '../../shared/tiers'
import type { Tier, Tiered } from '../../shared/tiers'

const isRecallTrigger = isOneOf(['churn', 'cliff', 'no_order', 'decline'] as const)

const readTask = shape(
  { id: idOf, status: nonBlank },
  {
    ruleId: text,
    eventKey: text,
    statusLabel: text,
    changeMarker: text,
    assigneeId: idOf,
    assigneeName: str,
    dueDate: str,
    shopCode: str,
    urgency: text,
    requiresConfirmation: isTrue,
    batchDecision: text,
    evidenceSummary: text,
    action: text,
    /** Id of the linked to-do task; null if there is none. */
    todoId: idOf,
    /** Key of the row within the to-do task. */
    rowKey: text,
    /** Whether the to-do task is handled row by row; null if unknown. */
    hasRows: bool,
    needRecall: bool,
    needOutcome: bool,
    recallTrigger: (value) => (isRecallTrigger(value) ? value : null),
  },
)

export type ThemeTask = Accepted<typeof readTask> & Tiered

function themeTaskOf(raw: unknown): ThemeTask | null {
  const task = readTask(raw)
  if (task === null) return null
  const tiered = tieredOf(raw as Rec)
  return Object.freeze({
    ...task,
    ...tiered,
    statusLabel: tierStatus(tiered, task.statusLabel),
  })
}

export const SECTION_TITLES = Object.freeze({
  conclusion: '结论',
  evidence: '依据',
  action_steps: '动作',
  how_calc: '怎么算的',
  footer: '页脚',
})
export type Section = keyof typeof SECTION_TITLES
const isSection = isOneOf(Object.keys(SECTION_TITLES))

export type Cell = string | number | boolean | null
const isCell = (value: unknown): value is Cell =>
  value === null || ['string', 'number', 'boolean'].includes(typeof value)

export interface ThemeChange {
  readonly eventKey: string
  readonly previousMarker: string
  readonly changeMarker: string
  readonly at: string
}

const changeOf = (raw: unknown): ThemeChange | null =>
  isObj(raw)
    ? {
        eventKey: text(raw.event_key),
        previousMarker: text(raw.previous_marker),
        changeMarker: text(raw.change_marker),
        at: text(raw.at),
      }
    : null

export interface ThemeRow extends Tiered {
  readonly id: number
  readonly businessKey: string
  /** The cells by column title, in the service's order. */
  readonly columns: Readonly<Record<string, Cell>>
  readonly tasks: readonly ThemeTask[]
  readonly taskCount: number
  readonly sections: Readonly<Partial<Record<Section, string>>> | null
  readonly compactView: boolean
  readonly sortScore: number | null
  /** Rows of one company with the same key belong to the same customer or item. */
  readonly groupKey: string | null
  readonly status: string
  readonly ownerNames: readonly string[]
  readonly urgency: string
  readonly changeMarker: string
  readonly requiresConfirmation: boolean
  readonly updatedAt: string
  readonly evidence: readonly string[]
  readonly changes: readonly ThemeChange[]
}

/** Null if there are no sections; undefined if they are malformed, which makes the row invalid. */
function sectionsOf(value: unknown): ThemeRow['sections'] | undefined {
  if (value === undefined || value === null) return null
  const isGood =
    isObj(value) &&
    Object.entries(value).every(([key, part]) => isSection(key) && typeof part === 'string')
  return isGood ? (value as ThemeRow['sections']) : undefined
}

const GROUP_KEY = /^(?:customer|item):\S+$/

export function themeRowOf(raw: unknown): ThemeRow | null {
  if (!isObj(raw)) return null
  const id = idOf(raw.id)
  const columns = obj(raw.columns)
  const tasks = allEntries(raw.tasks, themeTaskOf)
  const taskCount = countOrNull(raw.task_count)
  const sections = sectionsOf(raw.detail_sections)
  const score = raw.sort_score ?? null
  if (id === null || columns === null || tasks === null || taskCount === null) return null
  if (!Array.isArray(raw.owner_names) || sections === undefined) return null
  if (!Object.values(columns).every(isCell) || (score !== null && num(score) === null)) return null
  const tiered = tieredOf(raw)
  return Object.freeze({
    ...tiered,
    id,
    businessKey: text(raw.business_key),
    columns: columns as ThemeRow['columns'],
    tasks,
    taskCount,
    sections,
    compactView: isTrue(raw.compact_view),
    sortScore: num(score),
    groupKey: GROUP_KEY.test(text(raw.group_key)) ? text(raw.group_key) : null,
    status: tierStatus(tiered, text(raw.status)),
    ownerNames: validEntries(raw.owner_names, str),
    urgency: text(raw.urgency),
    changeMarker: text(raw.change_marker),
    requiresConfirmation: isTrue(raw.requires_confirmation),
    updatedAt: text(raw.updated_at),
    evidence: validEntries(raw.evidence, str),
    changes: validEntries(raw.changes, changeOf),
  })
}

export interface ThemePage {
  readonly items: readonly ThemeRow[]
  readonly total: number
  readonly page: number
  readonly pages: number
  /** The number of the next page; null on the last one. */
  readonly next: number | null
}

export function themePageOf(raw: unknown): ThemePage | null {
  if (!isObj(raw)) return null
  const items = allEntries(raw.items, themeRowOf)
  const headers = allEntries(raw.group_headers, themeRowOf)
  const [total, pages, headerCount] = [raw.total, raw.pages, raw.group_header_count].map(
    countOrNull,
  )
  const [page, size] = [raw.page, raw.page_size].map(idOf)
  if (items === null || headers === null || !page || !size) return null
  if (typeof total !== 'number' || typeof pages !== 'number' || typeof headerCount !== 'number')
    return null
  return { items, total, page, pages, next: page < pages ? page + 1 : null }
}

export interface TierCounts {
  readonly must: number
  readonly week: number
  readonly info: number
}

/**
 * Reads the number of rows in each tier, from a response or from one of the lists in it. Null unless
 * all three numbers are valid.
 */
export function tierCountsOf(raw: unknown): TierCounts | null {
  const record = obj(raw)
  const counts = obj(record?.tier_counts ?? obj(record?.counts)?.tier_counts)
  const [must, week, info] = [counts?.must, counts?.week, counts?.info].map(countOrNull)
  return typeof must === 'number' && typeof week === 'number' && typeof info === 'number'
    ? { must, week, info }
    : null
}

export function countTiers(rows: readonly Pick<Tiered, 'tier'>[]): TierCounts {
  const count = (wanted: Tier) => rows.filter(({ tier }) => tier === wanted).length
  return { must: count('must'), week: count('week'), info: count('info') }
}

export const isRowEnded = ({ tasks }: ThemeRow): boolean =>
  tasks.length > 0 && tasks.every(({ status }) => status === 'done' || status === 'dropped')

export const BUCKETS = ['all', 'doing', 'overdue', 'done'] as const
export type Bucket = (typeof BUCKETS)[number]

export function inThemeBucket(row: ThemeRow, bucket: Bucket): boolean {
  if (bucket === 'all') return true
  const own = isRowEnded(row) ? 'done' : row.overdue ? 'overdue' : 'doing'
  return own === bucket
}

/** Whether the task can't be handled until the whole list has been confirmed. */
export const awaitsConfirmation = ({ requiresConfirmation, batchDecision }: ThemeTask): boolean =>
  requiresConfirmation && batchDecision === 'pending'

/** The `open` tasks that don't wait for confirmation. A task that is in two rows is returned once. */
export function themePendingTasks(rows: readonly ThemeRow[]): ThemeTask[] {
  const pending = rows
    .flatMap(({ tasks }) => tasks)
    .filter((task) => task.status === 'open' && !awaitsConfirmation(task))
  return [...new Map(pending.map((task) => [task.id, task])).values()]
}

/**
 * Whether the task requires a form about its customer: an attempt to win them back (召回), or the
 * outcome of a talk. Such a task can't be handled together with others.
 */
export const needsOwnResult = ({ needRecall, needOutcome }: ThemeTask): boolean =>
  needRecall === true || needOutcome === true

/** The number shown to users: that of the linked to-do task, else the task's own id. */
export const themeTaskNumber = ({ id, todoId }: ThemeTask): string =>
  todoId === null ? `#${id}` : `T-${todoId}`

const STORE_COLUMNS = ['店铺', '来源店铺', '门店']
const hasText = (cell: Cell | undefined): cell is string | number | boolean =>
  cell !== undefined && cell !== null && cell !== ''

export const themeRowTitle = ({ columns, businessKey }: ThemeRow): string =>
  String(Object.values(columns).find(hasText) ?? businessKey)

export const themeRowStore = ({ columns }: ThemeRow): string =>
  String(STORE_COLUMNS.map((name) => lookup(columns, name)).find(hasText) ?? '')

export const themeRowOwners = ({ ownerNames }: ThemeRow): string =>
  ownerNames.length === 0 ? '未分配' : ownerNames.join('、')

/** The earliest due date of the row's tasks; empty if none has one. */
export const themeRowDue = ({ tasks }: ThemeRow): string =>
  validEntries(
    tasks.map(({ dueDate }) => dueDate),
    nonBlank,
  ).sort()[0] ?? ''

/** Columns with profit or cost figures, which only head office and bosses see. */
const PROFIT = /利润|成本|毛利|亏损/

export type ThemeRole = 'hq' | 'boss' | 'ops'

export const themeColumnNames = (rows: readonly ThemeRow[], role: ThemeRole): string[] =>
  [...new Set(rows.flatMap(({ columns }) => Object.keys(columns)))].filter(
    (name) => role !== 'ops' || !PROFIT.test(name),
  )

export const rawItemsOf = (response: unknown): readonly Rec[] =>
  validEntries(list(obj(response)?.items), obj)
