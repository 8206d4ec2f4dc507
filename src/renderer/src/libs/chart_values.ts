/*
 * Copies the parts of a chart's option that it changes and gives the tooltip and the labels of
 * fitting series a formatter based on `figure`. Formatters that the chart sets itself stay.
 */
import { fmtNum } from '../../../core/numbers'
import { isObj, type Rec } from '../../../core/readers'

/**
 * Anything but a number passes unchanged, so a text such as 缺数 still shows.
 */
const figure = (value: unknown) => (typeof value === 'number' ? fmtNum(value) : value)

/**
 * `undefined` admits a series that names no type.
 */
const LABELLED = new Set<unknown>([undefined, 'bar', 'line', 'scatter'])

function withFigures(series: unknown) {
  if (!isObj(series) || !isObj(series.label) || !LABELLED.has(series.type)) return series
  if (series.label.show !== true || series.label.formatter !== undefined) return series
  // For a point such as `[3, 4.005]`, the last entry is the figure.
  const formatter = ({ value }: Rec) => figure(Array.isArray(value) ? value.at(-1) : value)
  return { ...series, label: { ...series.label, formatter } }
}

/** A copy of a chart's option whose tooltips and labels show figures as the screens do. */
export function chartTwoDp<T>(option: T): T {
  if (!isObj(option)) return option
  const copy: Record<string, unknown> = { ...option }
  const { tooltip, series } = option
  if (isObj(tooltip) && tooltip.formatter === undefined && tooltip.valueFormatter === undefined) {
    copy.tooltip = { ...tooltip, valueFormatter: figure }
  }
  if (series !== undefined) {
    copy.series = Array.isArray(series) ? series.map(withFigures) : withFigures(series)
  }
  return copy as T
}
