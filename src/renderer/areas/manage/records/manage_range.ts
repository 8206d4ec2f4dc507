import { addDays, isoDate } from '../../../../core/tools/days'

export interface DayRange {
  readonly from: string
  readonly to: string
}

const DAYS: Readonly<Record<string, number>> = { '3d': 3, '7d': 7, '15d': 15, '30d': 30 }

/**
 * The days of the top bar's period, up to `today`. Null for an invalid date or a period that the
 * statistics don't support.
 */
export function manageRange(today: string, period: string): DayRange | null {
  if (isoDate(today) === null) return null
  if (period === 'month') return { from: `${today.slice(0, 7)}-01`, to: today }
  const days = DAYS[period]
  return days === undefined ? null : { from: addDays(today, 1 - days), to: today }
}

export const NO_RANGE = '统计日期无效，请重新选择周期'

/** The days and company of a statistic. */
export interface SumsQuery {
  readonly start: string
  readonly end: string
  readonly company_id?: string
}

/** Returns null if `manageRange` does. An empty company means the whole group. */
export function sumsQuery(today: string, period: string, company: string): SumsQuery | null {
  const range = manageRange(today, period)
  return range && { start: range.from, end: range.to, ...(company && { company_id: company }) }
}
