/** Reads the key figures of a period from the block "kpi_range". */
import { isObj, validEntries, num, obj, lookup, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { shape, text, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { isPeriod } from '../../../base/top_bar_state/periods'

/**
 * Turns the untyped data of a period's block into checked figures, or gives null if the outer
 * frame can't be used. `parseKpiRange` first runs `readRange` over the whole object, where
 * `metricsOf` decides on the names of the metrics alone. It then reads the figures of each metric
 * and joins them with the matching entry of `metricMeta`, so callers find the numbers and their
 * period in one place.
 */
const NEEDED_METRICS = [
  'ship_amount',
  'promo_cost',
  'orders_paid',
  'orders_shipped',
  'dropship_buyers',
  'all_buyers',
  'new_dropship_buyers',
]
/**
 * A metric outside this list makes `metricsOf` reject the whole set, so a new one must be added
 * here before the service sends it. The last two names may be absent.
 */
const METRICS = [...NEEDED_METRICS, 'profit_after_ads', 'pay_amount']

const META_STATES = ['complete', 'partial', 'none', 'none_common']

/**
 * Checks the form only: "2026-02-31" passes, while "2026-3-1" becomes null.
 */
const DAY = /^\d{4}-\d{2}-\d{2}$/
const dayText = (value: unknown) => (typeof value === 'string' && DAY.test(value) ? value : null)

const texts = (value: unknown) => validEntries(value, str)

const readGap = shape({}, { company: text, name: text, until: dayText, sources: texts })
/** Data that stopped coming in, each with its company, last day and sources. */
export const gaps = (value: unknown) => validEntries(value, readGap)

/** The period that a metric covers, and the data that it lacks. */
const parseMetricMeta = shape(
  { status: (value) => META_STATES.find((state) => state === value) ?? null },
  {
    asOf: dayText,
    from: dayText,
    to: dayText,
    expectedTo: dayText,
    lagDays: num,
    fallback: isTrue,
    // Only an explicit false counts as not comparable; an absent value reads as true.
    prevComparable: (value) => value !== false,
    missing: gaps,
    partial: shape(
      {},
      { value: num, prev: num, from: dayText, to: dayText, companies: texts, missing: gaps },
    ),
  },
)

/** Null if a required metric is missing, or an unknown one is present. */
const metricsOf = (value: unknown): Rec | null =>
  isObj(value) &&
  NEEDED_METRICS.every((name) => value[name] !== undefined) &&
  Object.keys(value).every((name) => METRICS.includes(name))
    ? value
    : null

const readRange = shape(
  {
    period: (value) => (isPeriod(value) ? value : null),
    from: dayText,
    to: dayText,
    metrics: metricsOf,
    coverage: shape({}, { companies: texts, missing: gaps }),
  },
  { company: text, prevFrom: text, prevTo: text, dataDate: text, metricMeta: obj },
)

const readFigures = shape({}, { cur: num, prev: num })

export function parseKpiRange(data: unknown) {
  const read = readRange(data)
  if (read === null) return null
  const { metricMeta, ...range } = read
  const metrics = Object.entries(range.metrics).map(([name, raw]) => {
    // Figures that can't be read become a pair of nulls, so the metric keeps its entry and the
    // other metrics aren't lost.
    const figures = readFigures(raw) ?? { cur: null, prev: null }
    return [name, { ...figures, meta: parseMetricMeta(lookup(metricMeta ?? {}, name)) }] as const
  })
  return { ...range, metrics: Object.fromEntries(metrics) }
}

export type KpiRange = Accepted<typeof parseKpiRange>
