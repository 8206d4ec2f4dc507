/** Daily orders, sales, new buyers, advertising costs and profit of up to 120 days. */
import { isoDate } from '../../../../core/tools/days'
import { count, isObj, validEntries, num } from '../../../../core/tools/readers'
import { latestDays, parseScope } from './small_readers'

/**
 * The names serve both as keys in the service's data and as keys of `TrendDay`.
 */
const OPS_METRICS = ['pay_orders', 'pay_amount', 'new_buyers', 'ad_spend'] as const
const BOSS_METRICS = [...OPS_METRICS, 'profit'] as const
type Metric = (typeof BOSS_METRICS)[number]

const MAX_DAYS = 120

/** The figures of one day, without the metrics that the service didn't send. */
export type TrendDay = Readonly<Partial<Record<Metric, number | null>>> & { readonly date: string }

const dayReader =
  (metrics: readonly Metric[]) =>
  (value: unknown): TrendDay | null => {
    const date = isObj(value) ? isoDate(value.date) : null
    if (!isObj(value) || date === null) return null
    // A metric that wasn't sent stays absent, and one that isn't a number becomes null: `{ date,
    // pay_orders: 5, ad_spend: null }` keeps both metrics, but gets no `new_buyers`. Metrics
    // outside the list are left out, which is how profit is withheld from people who may not see
    // it.
    const sent = metrics.filter((metric) => metric in value)
    return { date, ...Object.fromEntries(sent.map((metric) => [metric, num(value[metric])])) }
  }

export function parseTrend(value: unknown) {
  if (!isObj(value) || !Array.isArray(value.series)) return null
  const canSeeProfit = value.can_see_profit === true
  const readDay = dayReader(canSeeProfit ? BOSS_METRICS : OPS_METRICS)
  return Object.freeze({
    asOf: isoDate(value.as_of),
    days: count(value.days),
    scope: parseScope(value.scope),
    canSeeProfit,
    series: latestDays(validEntries(value.series, readDay), MAX_DAYS),
  })
}
