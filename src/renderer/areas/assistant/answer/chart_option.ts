/** What a chart of an answer draws: the service's own option record, or one made of its series. */
import { nonBlank, isObj, validEntries, list, num, obj } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'

const LONGEST_SHORT = 6
/** What all labels below a chart have together where it is narrowest, and what each needs at least. */
const ROOM = 480
const LEAST_ROOM = 60

/** Long labels take several lines; only many of them are slanted. */
function axisLabelOf(labels: readonly string[]) {
  const width = Math.floor(ROOM / labels.length)
  if (labels.every(({ length }) => length <= LONGEST_SHORT)) return { interval: 0, rotate: 0 }
  if (width < LEAST_ROOM) return { interval: 0, rotate: 30 }
  return { interval: 0, rotate: 0, width, overflow: 'break' }
}

/** Null for what is no chart; a value that is missing leaves a gap, but for slices of a pie. */
export function chartOptionOf(chart: unknown): Rec | null {
  if (!isObj(chart)) return null
  if (isObj(chart.option)) return chart.option
  // A label that is missing keeps its place, or the values would stand at the wrong ones.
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
