/** What a chart of an answer draws: the service's own option record, or one made of its series. */
import { filled, isObj, kept, list, num, obj } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'

const LONGEST_UPRIGHT = 6

/** Null for what is no chart; a value that is missing leaves a gap, but for slices of a pie. */
export function chartOptionOf(chart: unknown): Rec | null {
  if (!isObj(chart)) return null
  if (isObj(chart.option)) return chart.option
  // A label that is missing keeps its place, or the values would stand at the wrong ones.
  const labels = list(chart.labels).map(text)
  const series = kept(chart.series, obj)
  const [first] = series
  if (first === undefined || !labels.some(filled)) return null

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
      axisLabel: {
        interval: 0,
        rotate: labels.some(({ length }) => length > LONGEST_UPRIGHT) ? 30 : 0,
      },
    },
    yAxis: { type: 'value' },
    series: series.map(({ name, data }) => ({ name: text(name), type, data: list(data).map(num) })),
  }
}
