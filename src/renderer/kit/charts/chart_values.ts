import { DASH, fmtNum } from '../../../core/tools/numbers'
import { isObj } from '../../../core/tools/readers'
import type { Rec } from '../../../core/tools/readers'

/** The chart package writes a gap as nothing or as "-". */
const isGap = (value: unknown) => (value ?? '-') === '-'

const valueText = (value: unknown) =>
  isGap(value) ? DASH : typeof value === 'number' ? fmtNum(value) : value

/** Kinds of series whose labels show a value; one without a kind is a line. */
const WITH_VALUES: readonly unknown[] = [undefined, 'bar', 'line', 'scatter']

function withTooltip(tooltip: unknown) {
  if (!isObj(tooltip) || tooltip.formatter || tooltip.valueFormatter) return tooltip
  return { ...tooltip, valueFormatter: valueText }
}

function withLabel(series: unknown) {
  if (!isObj(series) || !WITH_VALUES.includes(series.type)) return series
  const { label } = series
  if (!isObj(label) || label.show !== true || label.formatter) return series
  // A point of a scatter chart comes as a list that ends with its value.
  const formatter = ({ value }: Rec) => valueText(Array.isArray(value) ? value.at(-1) : value)
  return { ...series, label: { ...label, formatter } }
}

/** A chart's options with its numbers written as everywhere else, where it says nothing itself. */
export function chartTwoDp<Option>(option: Option): Option
export function chartTwoDp(option: unknown): unknown {
  if (!isObj(option)) return option
  const copy: Record<string, unknown> = { ...option }
  if ('tooltip' in copy) copy.tooltip = withTooltip(copy.tooltip)
  if ('series' in copy)
    copy.series = Array.isArray(copy.series) ? copy.series.map(withLabel) : withLabel(copy.series)
  return copy
}
