import { DASH, fmtNum } from '../../../core/tools/numbers'
import { isObj } from '../../../core/tools/readers'
import type { Rec } from '../../../core/tools/readers'

/** ECharts accepts null, undefined and "-" as a missing value. */
const isGap = (value: unknown) => (value ?? '-') === '-'

const valueText = (value: unknown) =>
  isGap(value) ? DASH : typeof value === 'number' ? fmtNum(value) : value

/** Types of series whose labels show a value. A series without a type is treated as a line. */
const WITH_VALUES: readonly unknown[] = [undefined, 'bar', 'line', 'scatter']

function withTooltip(tooltip: unknown) {
  if (!isObj(tooltip) || tooltip.formatter || tooltip.valueFormatter) return tooltip
  return { ...tooltip, valueFormatter: valueText }
}

function withLabel(series: unknown) {
  if (!isObj(series) || !WITH_VALUES.includes(series.type)) return series
  const { label } = series
  if (!isObj(label) || label.show !== true || label.formatter) return series
  // The value of a point in a scatter chart is an array. Its last number is shown.
  const formatter = ({ value }: Rec) => valueText(Array.isArray(value) ? value.at(-1) : value)
  return { ...series, label: { ...label, formatter } }
}

/**
 * Returns a copy of a chart's options that shows the numbers in its tooltip and labels with at most
 * two decimals, as elsewhere in the client. Formatters that the chart already has are kept.
 */
export function chartTwoDp<Option>(option: Option): Option
export function chartTwoDp(option: unknown): unknown {
  if (!isObj(option)) return option
  const copy: Record<string, unknown> = { ...option }
  if ('tooltip' in copy) copy.tooltip = withTooltip(copy.tooltip)
  if ('series' in copy)
    copy.series = Array.isArray(copy.series) ? copy.series.map(withLabel) : withLabel(copy.series)
  return copy
}
