/**
 * Reads the report on a task's customer: order trend, platforms, products, past results and debts.
 */
import { daysBetween } from '../../../../core/tools/days'
import { fmtNum } from '../../../../core/tools/numbers'
import { isObj, validEntries, num, obj } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { trimmed } from '../../../../core/tools/shapes'
import type { ApiResult } from '../../../../shared/records'
import { failed, loaded } from '../../../base/model_kit/load_result'
import type { LoadResult } from '../../../base/model_kit/load_result'
import type { Task } from '../shared/task'

/** A part of the report: its rows, or the reason why they are missing. */
export type Block<Row> =
  | { readonly rows: readonly Row[]; readonly lacks: '' }
  | { readonly rows: null; readonly lacks: string }

const UNEXPLAINED = '接口没有说明原因'

/**
 * Turns one part of the response into rows or a reason, so that a missing part does not make the
 * whole report fail. `read` returns null for an entry that is to be left out. `key` names the
 * field with the list, which is `days` for the trend.
 */
function blockOf<Row>(raw: unknown, read: (row: unknown) => Row | null, key = 'rows'): Block<Row> {
  const block = obj(raw)
  if (block === null) return { rows: null, lacks: '接口没有给这一块' }
  // Only the boolean `true` counts as available. A blank reason is replaced, because an empty
  // `lacks` would mean that there are rows.
  if (block.available !== true) return { rows: null, lacks: trimmed(block.reason) || UNEXPLAINED }
  return { rows: validEntries(block[key], read), lacks: '' }
}

export interface TrendDay {
  readonly date: string
  /**
   * Null if the service sent no usable number, which is different from 0 orders.
   */
  readonly orders: number | null
}
export interface PlatformShare {
  readonly platform: string
  readonly share: number | null
}
export interface PastResult {
  readonly date: string
  readonly kind: string
  readonly result: string
  readonly note: string
  /** Whether the customer ordered again within 7 days, or how many times. */
  readonly returned: string
}
export interface Receipt {
  readonly date: string
  readonly amount: number | null
}

/**
 * A day without a date is dropped, because the trend chart looks up days by date. A day without a
 * count is kept with null.
 */
function trendDayOf(raw: unknown): TrendDay | null {
  const date = trimmed(obj(raw)?.date)
  return date === '' ? null : { date, orders: num(obj(raw)?.orders) }
}

function platformOf(raw: unknown): PlatformShare | null {
  const platform = trimmed(obj(raw)?.platform)
  return platform === '' ? null : { platform, share: num(obj(raw)?.share) }
}

/**
 * The order is the priority: `{ sku: 'A1', name: '茶杯' }` gives 茶杯, and the sku is used only if the
 * names before it are blank.
 */
const ITEM_NAMES = ['name', 'item', 'title', 'product', 'goods', 'sku']

/**
 * An item can be plain text or an object. Blank text is dropped, but an object without any of the
 * names stays in the list with a placeholder, so that the item still counts.
 */
function itemOf(raw: unknown): string | null {
  if (!isObj(raw)) return trimmed(raw) || null
  return ITEM_NAMES.map((name) => trimmed(raw[name])).find(Boolean) ?? '品名缺数'
}

/**
 * The service sends either a yes or no, or a count. Booleans are handled first, so that they never
 * reach the number formatting.
 */
function returnedText(value: unknown): string {
  if (typeof value === 'boolean') return value ? '回来了' : '没回来'
  return num(value) === null ? '缺数' : fmtNum(value)
}

/**
 * Unlike trend days and platforms, a past result is kept if its texts are blank; only entries that
 * are not objects are dropped.
 */
const pastResultOf = (raw: unknown): PastResult | null =>
  isObj(raw)
    ? {
        date: trimmed(raw.date),
        kind: trimmed(raw.kind),
        result: trimmed(raw.result),
        note: trimmed(raw.note),
        returned: returnedText(raw.returned_7d),
      }
    : null

const receiptOf = (raw: unknown): Receipt | null =>
  isObj(raw) ? { date: trimmed(raw.date), amount: num(raw.amount) } : null

const DEFAULT_TERM = 2

function receivablesOf(raw: Rec, asOf: string) {
  const oldest = trimmed(raw.oldest_open_date)
  // From 2026-03-01 to a report of 2026-03-15 this is 14. The result below is raised to 0 if the
  // oldest open date is later than the report.
  const openDays = daysBetween(oldest, asOf)
  // Null leads to the default of 2 days and to a source text that says so. A term of 0 is kept,
  // because `??` replaces only null and undefined.
  const term = num(raw.term_days)
  return {
    /**
     * Why the figures are missing; empty if they are available. Unlike the other parts, they
     * count as available unless the service sends `available: false`.
     */
    lacks: raw.available === false ? trimmed(raw.reason) || UNEXPLAINED : '',
    open: num(raw.open_amount),
    overdue: num(raw.overdue_amount),
    paid: num(raw.paid_amount),
    oldest,
    openDays: openDays === null ? null : Math.max(0, openDays),
    lastReceipt: trimmed(raw.last_receipt_date),
    promise: trimmed(raw.promise_date),
    bills: trimmed(raw.bills_text),
    termDays: term ?? DEFAULT_TERM,
    termSource:
      trimmed(raw.term_source) ||
      (term === null ? `未设账期，业务默认 ${DEFAULT_TERM} 天` : '上游客户账期'),
    receipts: blockOf(raw.receipts, receiptOf),
  }
}
export type Receivables = ReturnType<typeof receivablesOf>

export interface CustomerReport {
  readonly kind: 'buyer' | 'wholesale'
  readonly asOf: string
  readonly customer: string
  readonly trend: Block<TrendDay>
  readonly platforms: Block<PlatformShare>
  readonly items: Block<string>
  readonly history: Block<PastResult>
  /**
   * Null if the response has no `ar` object. If it has one that is marked as unavailable, the
   * reason is in `lacks`.
   */
  readonly receivables: Receivables | null
}

/**
 * Returns null if the kind is unknown or the report has no date, and the caller then shows the
 * report as unavailable. Problems inside a part affect only that part.
 */
function reportOf(raw: unknown): CustomerReport | null {
  if (!isObj(raw) || (raw.kind !== 'buyer' && raw.kind !== 'wholesale')) return null
  const asOf = trimmed(raw.as_of)
  if (asOf === '') return null
  const platforms = blockOf(raw.platforms, platformOf)
  // A missing share sorts as -1, so it comes after a share of 0. This is undefined only if the
  // part has no rows at all; an empty list is truthy and stays an available part.
  const byShare = platforms.rows?.toSorted((a, b) => (b.share ?? -1) - (a.share ?? -1))
  return {
    kind: raw.kind,
    asOf,
    customer: trimmed(obj(raw.customer)?.name),
    trend: blockOf(raw.trend, trendDayOf, 'days'),
    platforms: byShare ? { rows: byShare, lacks: '' } : platforms,
    items: blockOf(raw.items, itemOf),
    history: blockOf(raw.history, pastResultOf),
    receivables: isObj(raw.ar) ? receivablesOf(raw.ar, asOf) : null,
  }
}

const NOT_ONLINE = failed('客户报告还没开通', 404)
const FORBIDDEN = failed('没有权限看这个客户的报告', 403)
/**
 * Without a status argument, the failure gets one for which `isWorthRetry` is true.
 */
const UNAVAILABLE = failed('暂时取不到，稍后重试')

/** Whether to offer a retry: not if the report is forbidden or does not exist. */
export const isWorthRetry = ({ status }: Pick<LoadResult<unknown>, 'status'>) => status >= 500

/**
 * The HTTP status is checked first, then the service's own `ok` and `reason` in the body. Whatever
 * matches no known case ends as UNAVAILABLE, including a successful response with an invalid
 * report.
 */
export function readCustomerReport({ ok, status, data }: ApiResult): LoadResult<CustomerReport> {
  if (status === 404) return NOT_ONLINE
  if (status === 403) return FORBIDDEN
  const response = ok ? obj(data) : null
  if (response?.ok === false) {
    if (response.reason === 'not_online') return NOT_ONLINE
    if (response.reason === 'forbidden' || response.reason === 'no_permission') return FORBIDDEN
    // The service's own message is preferred here. The status 404 is set by hand, because the HTTP
    // response itself was successful, and it prevents the offer of a retry.
    if (response.reason === 'not_found')
      return failed(trimmed(response.message) || '分析系统里查不到这张单', 404)
  }
  const report = response?.ok === true ? reportOf(response.data) : null
  return report ? loaded(report) : UNAVAILABLE
}

/**
 * Takes any value, because it is also applied to all column values of a theme row, whatever their
 * names.
 */
const isFollowUp = (category: unknown) =>
  category === 'cust_lapse' || category === 'cust_decline' || category === 'ar_collect'
const FOLLOW_UP_MODULES = ['客户沉默召回', '客户下跌跟进', '催账']

/** Whether the task has a customer report: it is about contacting one customer and has no rows. */
export const isCustomerReportTask = (task: Task): boolean =>
  !task.hasRows &&
  task.rows.length === 0 &&
  (FOLLOW_UP_MODULES.includes(task.module) || isFollowUp(task.cardCategory) || task.needRecall)

/** Whether a row of a theme list has a customer report. */
export const isCustomerReportRow = (row: {
  readonly themeKey: string
  readonly columns: Rec
  readonly tasks: readonly { readonly needRecall: boolean | null }[]
}): boolean =>
  ['customer_followup', 'unpaid_receivables'].includes(row.themeKey) ||
  Object.values(row.columns).some(isFollowUp) ||
  row.tasks.some(({ needRecall }) => needRecall === true)
