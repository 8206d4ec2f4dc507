import { isObj, list, obj, isOneOf } from '../../../../../core/tools/readers'
import type { Rec } from '../../../../../core/tools/readers'
import { chartOptionOf } from '../../answer/chart_option'

/** Calm ones: a chart stands among text. */
const COLOURS = ['#6d8dc4', '#e0a05c', '#5fa88b', '#9a8cc2', '#c97b7b', '#8a96a8']
const BAR_WIDTH = 22
/** With a dot for each day of a year, lines would be as thick as their dots. */
const MOST_DOTS = 100

/** A series of another kind would leave the place empty. */
const isKnown = isOneOf<unknown>([undefined, 'line', 'bar', 'pie', 'scatter'])

/** They hold further options, which would take the place of ours. */
const OTHER_OPTIONS = new Set(['baseOption', 'media', 'options', 'timeline'])

/** A chart of more would freeze the window, and nobody could tell one value from the next. */
const MOST_VALUES = 5000

/**
 * What freezes the window however few the values are: a record that tells a length is taken for a
 * list, and an axis draws each mark that it is asked for, such as one for each hour of a year.
 */
const ENDLESS = ['length', 'maxInterval', 'splitNumber', 'minorTick', 'minorSplitLine']
/** An axis of names ends with its names. */
const ENDS = ['min', 'max']

/** A day and its value are one point in the chart. */
const isPair = (part: readonly unknown[]) =>
  part.length === 2 && part.every((value) => !isObj(value) && !Array.isArray(value))

/** The option without these; null when it has too much to draw. */
function drawableOf(option: Rec): Rec | null {
  let values = 0
  function copyOf(part: unknown): unknown {
    if (Array.isArray(part)) {
      if (!isPair(part)) values += part.length
      return part.map(copyOf)
    }
    if (!isObj(part)) return part
    const hasNames = part.type === 'category' || 'data' in part
    const dropped = hasNames ? [...ENDLESS, ...ENDS] : ENDLESS
    const kept = Object.entries(part).filter(([name]) => !dropped.includes(name))
    return Object.fromEntries(kept.map(([name, value]) => [name, copyOf(value)]))
  }
  const drawable = obj(copyOf(option))
  return values > MOST_VALUES ? null : drawable
}

const seriesOf = ({ series }: Rec) =>
  (Array.isArray(series) ? list(series) : [series]).filter(isObj)

/** What to draw, or that it is too much. */
export type ChartView = Record<string, unknown> | 'crowded'

/** What to draw for a chart of an answer; null when there is nothing that can be. */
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
    // Its words come from outside: they are drawn as text, never as markup.
    tooltip: { ...obj(option.tooltip), renderMode: 'richText' },
    series: series.map((each) => ({
      ...(each.type === 'bar' && { barMaxWidth: BAR_WIDTH }),
      ...(each.type === 'line' && list(each.data).length > MOST_DOTS && { symbolSize: 1 }),
      ...each,
    })),
  }
}
