/** The number of orders that a customer placed per day, for the trend chart. */
import { addDays, isoDate } from '../../../../core/tools/days'
import type { TrendDay } from './customer_report'

export const TREND_SPANS = [14, 30] as const
export type TrendSpan = (typeof TREND_SPANS)[number]

/**
 * Returns the last `span` days up to the date of the report. Days without data have null as
 * `orders` and are counted in `missing`.
 */
export function trendWindowOf(days: readonly TrendDay[], span: TrendSpan, asOf: string) {
  if (isoDate(asOf) === null) return { days: [], missing: 0 }
  const known = new Map(days.map(({ date, orders }) => [date, orders]))
  const shown = Array.from({ length: span }, (_, at) => {
    const date = addDays(asOf, at + 1 - span)
    return { date, orders: known.get(date) ?? null }
  })
  return { days: shown, missing: shown.filter(({ orders }) => orders === null).length }
}

export const trendChartOption = (days: readonly TrendDay[]) => ({
  tooltip: { trigger: 'axis' },
  grid: { left: 8, right: 16, top: 16, bottom: 4, containLabel: true },
  xAxis: { type: 'category', boundaryGap: false, data: days.map(({ date }) => date.slice(5)) },
  yAxis: { type: 'value', minInterval: 1 },
  series: [
    {
      name: '订单数',
      type: 'line',
      symbolSize: 4,
      connectNulls: false,
      data: days.map(({ orders }) => orders),
    },
  ],
})
