/** The statistics of a period by week, and their chart. */
import { addDays, weekOf } from '../../../../core/tools/days'
import type { LoadState } from '../../../base/model_kit/load'
import { TD_COLORS } from '../../../kit/charts/td_colors'
import type { DayRange } from '../records/manage_range'
import type { Metrics } from './team_records'

/** Weeks from Monday to Sunday; the first and the last are cut to the period. */
export function weeksWithin({ from, to }: DayRange): readonly DayRange[] {
  const weeks: DayRange[] = []
  for (let start = from; start <= to; start = addDays(weekOf(start).to, 1)) {
    const sunday = weekOf(start).to
    weeks.push({ from: start, to: sunday < to ? sunday : to })
  }
  return weeks
}

export interface WeekPoint {
  readonly to: string
  readonly completed: number | null
  readonly onTime: number | null
}

/** Without tasks in a week, `completed` is null, not 0, so that the chart has a gap. */
export const weekPoint = ({ to }: DayRange, metrics: Metrics | null): WeekPoint => ({
  to,
  completed: metrics?.total ? metrics.completed : null,
  onTime: metrics?.onTime ?? null,
})

const COUNTS = '所选周期逐周办件量'
const RATES = '所选周期逐周及时率'

export const hasFigures = (points: readonly WeekPoint[]) =>
  points.some(({ completed, onTime }) => completed !== null || onTime !== null)

/** Why the chart is outdated or lacks figures; empty if it is complete and up to date. */
export function gapsOf({
  data: points,
  text: failure,
  status,
}: Pick<LoadState<readonly WeekPoint[]>, 'data' | 'text' | 'status'>): string {
  if (points && status !== 200) return `按周统计没有更新：${failure}`
  const gapText = (what: string, why: string) => `缺什么：${what} · 原因：${failure || why}`
  if (points === null) return gapText(`${COUNTS}与及时率`, '尚未取得所选范围的周汇总')
  if (!hasFigures(points)) return gapText(`${COUNTS}与及时率`, '所选周期没有任务样本，图中不补零')
  const lacks = [
    points.some(({ completed }) => completed === null) && COUNTS,
    points.some(({ onTime }) => onTime === null) && RATES,
  ].filter(Boolean)
  return lacks.length > 0 ? gapText(lacks.join('、'), '部分周尚无统计样本，图中留空') : ''
}

export const weeksChart = (points: readonly WeekPoint[]) => ({
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' } },
  legend: { top: 0, left: 'center', data: ['办件量', '及时率'] },
  grid: { left: 0, right: 0, top: 36, bottom: 0, containLabel: true },
  xAxis: {
    type: 'category',
    data: points.map(({ to }) => to.slice(5)),
    axisLabel: { interval: 0 },
  },
  yAxis: [
    // `alignTicks` puts the ticks of this axis at the same heights as those of the percentages.
    { type: 'value', name: '件', min: 0, minInterval: 1, alignTicks: true },
    {
      type: 'value',
      min: 0,
      max: 100,
      axisLabel: { formatter: '{value}%' },
      splitLine: { show: false },
    },
  ],
  series: [
    {
      name: '办件量',
      type: 'bar',
      barMaxWidth: 10,
      itemStyle: { color: TD_COLORS.info, borderRadius: [2, 2, 0, 0] },
      data: points.map(({ completed }) => completed),
    },
    {
      name: '及时率',
      type: 'line',
      yAxisIndex: 1,
      smooth: 0.2,
      symbol: 'circle',
      symbolSize: 6,
      connectNulls: false,
      itemStyle: { color: TD_COLORS.good },
      data: points.map(({ onTime }) => onTime),
    },
  ],
})
