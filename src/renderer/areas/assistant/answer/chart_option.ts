/** Options for drawing a chart: the service's own, or built from its labels and series. */
import { nonBlank, isObj, validEntries, list, num, obj } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'

const LONGEST_SHORT = 6
/** The width that all axis labels share, in pixels. */
const LABELS_WIDTH = 480
/** The minimum width of a wrapped label, in pixels. Labels with less space are rotated. */
const LEAST_LABEL_WIDTH = 60

/** Wraps long labels, or rotates them if there are too many to wrap. */
function axisLabelOf(labels: readonly string[]) {
  const width = Math.floor(LABELS_WIDTH / labels.length)
  if (labels.every(({ length }) => length <= LONGEST_SHORT)) return { interval: 0, rotate: 0 }
  if (width < LEAST_LABEL_WIDTH) return { interval: 0, rotate: 30 }
  return { interval: 0, rotate: 0, width, overflow: 'break' }
}

/** Null if there is nothing to draw. Missing values are gaps in bars and lines, and 0 in a pie. */
export function chartOptionOf(chart: unknown): Rec | null {
  if (!isObj(chart)) return null
  if (isObj(chart.option)) return chart.option
  // Missing labels are kept as empty ones, or the values would move to the wrong labels.
  const labels = list(chart.labels).map(text)
  const series = validEntries(chart.series, obj)
  const [first] = series
  if (first === undefined || !labels.some(nonBlank)) return null

  if (chart.type === 'pie') {
    const values = list(first.data)
    return {
      tooltip: { trigger: 'item' },
      series: [
        {
          type: 'pie',
          radius: '62%',
          data: labels.map((name, at) => ({ name, value: num(values[at]) ?? 0 })),
        },
      ],
    }
  }
  const type = chart.type === 'line' ? 'line' : 'bar'
  return {
    tooltip: { trigger: 'axis' },
    grid: { left: 12, right: 16, top: 28, bottom: 8, containLabel: true },
    xAxis: {
      type: 'category',
      data: labels,
      axisLabel: axisLabelOf(labels),
    },
    yAxis: { type: 'value' },
    series: series.map(({ name, data }) => ({ name: text(name), type, data: list(data).map(num) })),
  }
}
