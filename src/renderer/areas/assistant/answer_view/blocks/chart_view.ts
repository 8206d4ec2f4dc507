import { isObj, list, obj, isOneOf } from '../../../../../core/tools/readers'
import type { Rec } from '../../../../../core/tools/readers'
import { chartOptionOf } from '../../answer/chart_option'

/** Muted colours, as the chart is surrounded by text. */
const COLOURS = ['#6d8dc4', '#e0a05c', '#5fa88b', '#9a8cc2', '#c97b7b', '#8a96a8']
const BAR_WIDTH = 22
/** Lines with more points get the smallest dots, or the dots would cover the line. */
const MOST_DOTS = 100

/** The types of series that `td_chart` can draw. Others would leave an empty area. */
const isKnown = isOneOf<unknown>([undefined, 'line', 'bar', 'pie', 'scatter'])

/** Options that define several versions of a chart, which would override ours. */
const OTHER_OPTIONS = new Set(['baseOption', 'media', 'options', 'timeline'])

/** Charts with more values aren't drawn, as they could freeze the window. */
const MOST_VALUES = 5000

/**
 * Properties that can freeze the window even with few values. The chart library treats any object
 * with a `length` as an array; the other properties could add an axis mark for each hour of a year.
 */
const FREEZING_PROPERTIES = ['length', 'maxInterval', 'splitNumber', 'minorTick', 'minorSplitLine']
/** Axis limits. An axis with names would draw a mark for every number between its limits. */
const AXIS_LIMITS = ['min', 'max']

/** A pair such as a day and its value is a single point in the chart. */
const isPair = (part: readonly unknown[]) =>
  part.length === 2 && part.every((value) => !isObj(value) && !Array.isArray(value))

/** Copies the options without those that can freeze the window. Null for too many values. */
function drawableOf(option: Rec): Rec | null {
  let values = 0
  function copyOf(part: unknown): unknown {
    if (Array.isArray(part)) {
      if (!isPair(part)) values += part.length
      return part.map(copyOf)
    }
    if (!isObj(part)) return part
    const hasNames = part.type === 'category' || 'data' in part
    const dropped = hasNames ? [...FREEZING_PROPERTIES, ...AXIS_LIMITS] : FREEZING_PROPERTIES
    const entries = Object.entries(part).filter(([name]) => !dropped.includes(name))
    return Object.fromEntries(entries.map(([name, value]) => [name, copyOf(value)]))
  }
  const drawable = obj(copyOf(option))
  return values > MOST_VALUES ? null : drawable
}

const seriesOf = ({ series }: Rec) =>
  (Array.isArray(series) ? list(series) : [series]).filter(isObj)

/** The options to draw, or 'crowded' if there are too many values. */
export type ChartView = Record<string, unknown> | 'crowded'

/** Checks an answer's chart and prepares it for `td_chart`. Null if it can't be drawn. */
export function chartViewOf(chart: unknown): ChartView | null {
  const wanted = chartOptionOf(chart)
  if (!wanted) return null
  const option = drawableOf(wanted)
  if (!option) return 'crowded'
  const series = seriesOf(option)
  if (series.length === 0 || !series.every(({ type }) => isKnown(type))) return null
  return {
    color: COLOURS,
    ...(series.length > 1 && { legend: { right: 0, top: 0 } }),
    ...Object.fromEntries(Object.entries(option).filter(([name]) => !OTHER_OPTIONS.has(name))),
    // The tooltip's text comes from outside and must not be rendered as HTML.
    tooltip: { ...obj(option.tooltip), renderMode: 'richText' },
    series: series.map((each) => ({
      ...(each.type === 'bar' && { barMaxWidth: BAR_WIDTH }),
      ...(each.type === 'line' && list(each.data).length > MOST_DOTS && { symbolSize: 1 }),
      ...each,
    })),
  }
}
