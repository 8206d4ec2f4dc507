/**
 * The rows of a task. Some tasks are split into one row per customer, product or shop, each with
 * its own status, result and acceptance.
 */
import { compareNumbered, compareTexts } from '../../../../core/tools/collation'
import { DASH } from '../../../../core/tools/numbers'
import { nonBlank, validEntries, list, num, obj, lookup, str } from '../../../../core/tools/readers'
import { shape, text, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { isCollectedShop, NAMELESS_SHOP } from '../../../base/top_bar_state/shops'
import { nameOf } from './choices'
import { JST_ACTIONS, JST_DECISIONS, JST_SKIP_REASONS } from './product_follow'

const asSent = (value: unknown) => value

const cardRow = shape(
  { rowKey: str, columns: obj },
  {
    /** Sent back unchanged with every action on the row. */
    stage: asSent,
    /** Sent back unchanged with every action on the row. */
    revision: asSent,
    status: text,
    /** The actions that the user can take on the row; empty if the service sends none. */
    actions: list,
    ruleId: text,
    shopCode: str,
    /** The work to do. */
    action: str,
    /** The report on the work. */
    result: str,
    handlerName: text,
    handledAt: text,
    acceptorName: text,
    acceptedAt: text,
    /** Product follow-up: the boss's decision, from `JST_DECISIONS`. */
    decisionCode: text,
    /** Product follow-up: why the product won't be sold, from `JST_SKIP_REASONS`. */
    skipReasonCode: text,
    /** Product follow-up: the shop that will sell the product. */
    assignedShopCode: text,
    assignedShopName: str,
    /** Product follow-up: the actions taken by the operator, from `JST_ACTIONS`. */
    actionCodes: (value) => validEntries(value, str),
    /** Product follow-up: the id of the company's own offer (链接编号). */
    linkId: text,
    /**
     * Whether handling the row requires a record of the attempt to win back its customer (召回), see
     * `action/bodies/recall.ts`.
     */
    needRecall: isTrue,
    /** Why the customer has to be won back, such as `churn`. */
    recallTrigger: str,
    needOutcome: isTrue,
  },
)
export type CardRow = Accepted<typeof cardRow>

export type CardAction = 'handle' | 'accept' | 'reject'

export const cardRowsOf = (rows: unknown): readonly CardRow[] => validEntries(rows, cardRow)

export const CARD_ROW_STATUS: Readonly<Record<string, string>> = Object.freeze({
  open: '待办理',
  in_progress: '办理中',
  check: '待验收',
  done: '已完成',
  dropped: '已结束',
})

export const CARD_ROW_ACTION: Readonly<Record<CardAction, string>> = Object.freeze({
  handle: '填写结果',
  accept: '验收通过',
  reject: '退回重办',
})

export const rowStatus = (status: string): string => lookup(CARD_ROW_STATUS, status) ?? status

/** Identifies one version of a row: each action on the row changes its revision. */
export const rowIdentity = ({ rowKey, stage, revision }: CardRow): string =>
  JSON.stringify([rowKey, stage, revision])

/** Identifies a row in a request. */
export const rowRef = ({ rowKey, revision, stage }: CardRow) => ({
  row_key: rowKey,
  revision,
  stage,
})

const ROW_NAMES =
  '客户 客户名 客户名称 buyer_name customer_name 商品 商品名 商品名称 product_name item_name 店铺 店名 店铺名称 shop_name 名称 name'.split(
    ' ',
  )
const ROW_DATES = '日期 业务日期 数据日期 提醒日期 biz_date stat_date date'.split(' ')
const INTERNAL_KEY = /^(?:buyer|customer|item|product|shop)[_:][a-z0-9_]+$/i

/** Returns the first readable value in these columns, skipping internal keys such as `shop_12`. */
function readableColumn({ columns, rowKey }: CardRow, names: readonly string[]): string {
  for (const name of names) {
    const value = nonBlank(lookup(columns, name))?.trim()
    if (value && value !== rowKey && !value.includes('|') && !INTERNAL_KEY.test(value)) return value
  }
  return ''
}

export function rowLabel(row: CardRow, at: number): string {
  const name = readableColumn(row, ROW_NAMES)
  const date = readableColumn(row, ROW_DATES)
  if (name === '') return `第 ${at + 1} 行`
  return date === '' ? name : `${name} · ${date}`
}

/** Maps row identities to labels. Needs all rows of the task, as unnamed rows are numbered. */
export const rowLabels = (rows: readonly CardRow[]): ReadonlyMap<string, string> =>
  new Map(rows.map((row, at) => [rowIdentity(row), rowLabel(row, at)]))

export function rowValue(value: unknown): string {
  if (value === null || value === undefined) return DASH
  if (typeof value === 'boolean') return value ? '是' : '否'
  return String(value)
}

export const rowColumns = (rows: readonly CardRow[]): string[] => [
  ...new Set(rows.flatMap(({ columns }) => Object.keys(columns))),
]

/** Filter value for all shops whose data aren't collected. */
export const OFFLINE_ROWS = '__offline__'
const isOffline = ({ shopCode }: CardRow) => Boolean(shopCode) && !isCollectedShop(shopCode)

export function rowShops(rows: readonly CardRow[]): string[] {
  const collected = new Set(rows.map(({ shopCode }) => shopCode).filter(isCollectedShop))
  return [...[...collected].sort(compareTexts), ...(rows.some(isOffline) ? [OFFLINE_ROWS] : [])]
}

export interface CardRowFilters {
  readonly query: string
  /** Empty for all statuses. */
  readonly status: string
  /** Empty for all shops. */
  readonly shop: string
}

const inShop = (row: CardRow, shop: string) =>
  shop === '' || (shop === OFFLINE_ROWS ? isOffline(row) : row.shopCode === shop)

function sortValue(row: CardRow, label: string, key: string): unknown {
  if (key === 'row_key') return label
  if (key === 'status') return rowStatus(row.status)
  if (key === 'result') return row.result
  return lookup(row.columns, key)
}

function compareValues(a: unknown, b: unknown): number {
  const [one, other] = [num(a), num(b)]
  return one !== null && other !== null ? one - other : compareNumbered(rowValue(a), rowValue(b))
}

/** Filters and sorts the rows. An unnamed row is found by its number in the unfiltered list. */
export function filterCardRows(
  rows: readonly CardRow[],
  { query, status, shop }: CardRowFilters,
  sortKey: string,
  direction: string,
): CardRow[] {
  const searched = query.trim().toLowerCase()
  const sign = direction === 'asc' ? 1 : -1
  return rows
    .map((row, at) => ({ row, label: rowLabel(row, at) }))
    .filter(({ row, label }) => {
      if (status !== '' && row.status !== status) return false
      if (!inShop(row, shop)) return false
      const texts = [label, row.shopCode, row.action, row.result, ...Object.values(row.columns)]
      return texts.map(rowValue).join(' ').toLowerCase().includes(searched)
    })
    .map(({ row, label }) => ({ row, value: sortValue(row, label, sortKey) }))
    .sort((a, b) => sign * compareValues(a.value, b.value))
    .map(({ row }) => row)
}

/** Describes the answer to a product follow-up, such as 跟进 → 旗舰店. */
export function jstResultText(row: CardRow): string {
  const { decisionCode: decision, skipReasonCode: reason } = row
  if (decision === '') return row.actionCodes.map((code) => nameOf(JST_ACTIONS, code)).join('、')
  const head = nameOf(JST_DECISIONS, decision)
  if (decision === 'not_follow' && reason !== '')
    return `${head}：${nameOf(JST_SKIP_REASONS, reason)}`
  if (decision === 'follow' && row.assignedShopCode !== '')
    return `${head} → ${row.assignedShopName ?? NAMELESS_SHOP}`
  return head
}

const CSV_HEAD = ['行号', '阶段', '修订号', '店码']
const CSV_TAIL = ['要办什么', '状态', '结果', '办理人', '办理时间', '验收人', '验收时间']

/** Returns the table for `saveCsv`, starting with its header row. */
export const cardRowsTable = (rows: readonly CardRow[], columns: readonly string[]) => [
  [...CSV_HEAD, ...columns, ...CSV_TAIL],
  ...rows.map((row) => [
    row.rowKey,
    row.stage,
    row.revision,
    row.shopCode,
    ...columns.map((name) => lookup(row.columns, name)),
    row.action,
    rowStatus(row.status),
    [jstResultText(row), row.result].filter(Boolean).join(' '),
    row.handlerName,
    row.handledAt,
    row.acceptorName,
    row.acceptedAt,
  ]),
]
