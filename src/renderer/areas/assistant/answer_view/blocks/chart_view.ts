import { isObj, list, obj, oneOf } from '../../../../../core/tools/readers'
import type { Rec } from '../../../../../core/tools/readers'
import { chartOptionOf } from '../../answer/chart_option'

/** Calm ones: a chart stands among text. */
const COLOURS = ['#6d8dc4', '#e0a05c', '#5fa88b', '#9a8cc2', '#c97b7b', '#8a96a8']
const BAR_WIDTH = 22

/** A series of another kind would leave the place empty. */
const isKnown = oneOf<unknown>([undefined, 'line', 'bar', 'pie', 'scatter'])

/** They hold further options, which would take the place of ours. */
const OTHER_OPTIONS = new Set(['baseOption', 'media', 'options', 'timeline'])

const seriesOf = ({ series }: Rec) =>
  (Array.isArray(series) ? list(series) : [series]).filter(isObj)

/** What to draw for a chart of an answer; null when there is nothing that can be. */
export function chartViewOf(chart: unknown): Record<string, unknown> | null {
  const option = chartOptionOf(chart)
  if (!option) return null
  const series = seriesOf(option)
  if (series.length === 0 || !series.every(({ type }) => isKnown(type))) return null
  return {
    color: COLOURS,
    ...(series.length > 1 && { legend: { right: 0, top: 0 } }),
    ...Object.fromEntries(Object.entries(option).filter(([name]) => !OTHER_OPTIONS.has(name))),
    // Its words come from outside: they are drawn as text, never as markup.
    tooltip: { ...obj(option.tooltip), renderMode: 'richText' },
    series: series.map((each) =>
      each.type === 'bar' ? { barMaxWidth: BAR_WIDTH, ...each } : each,
    ),
  }
}
