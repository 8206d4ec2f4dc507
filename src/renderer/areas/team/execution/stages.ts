/** How long this week's tasks have stayed in each stage. */
import { nonBlank, isObj, validEntries, num, obj } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { TD_COLORS } from '../../../kit/charts/td_colors'

export interface StageSegment {
  readonly label: string
  /**
   * Null means that the service gave no number. `hasNoSamples` insists on a real 0, whereas
   * `stageModelOf` counts null as no samples.
   */
  readonly samples: number | null
  readonly medianHours: number | null
}

export interface StageDurations {
  /**
   * Null unless both dates are present; half a window is dropped.
   */
  readonly window: { readonly from: string; readonly to: string } | null
  readonly dispatched: number | null
  readonly segments: readonly StageSegment[]
}

export type StageModel =
  /** The service doesn't compute durations. */
  | { readonly state: 'off' }
  | { readonly state: 'empty' }
  | { readonly state: 'ok'; readonly durations: StageDurations }

/**
 * Falls back to the key, so a segment with only the key `doing` is labelled doing. A segment with
 * neither is rejected, as the chart would have no name for its bar.
 */
function segmentOf(raw: unknown): StageSegment | null {
  const segment = obj(raw)
  const label = text(segment?.label) || text(segment?.key)
  return label === ''
    ? null
    : { label, samples: num(segment?.samples), medianHours: num(segment?.median_hours) }
}

/**
 * Takes the whole board response, since the durations are a field of it.
 */
export function stageModelOf(board: unknown): StageModel {
  const raw = obj(board)?.stage_durations
  if (!isObj(raw)) return { state: 'off' }
  const [from, to] = [nonBlank(obj(raw.window)?.from), nonBlank(obj(raw.window)?.to)]
  const dispatched = num(raw.dispatched)
  const segments = validEntries(raw.segments, segmentOf)
  // A dispatched count of 0 settles it, whatever the segments say. Without a count the samples
  // decide, and a missing or empty list of segments is empty too, because `every` holds for no
  // elements. A count of 12 with 0 samples isn't empty; `hasNoSamples` recognises that case.
  const isEmpty =
    dispatched === 0 || (dispatched === null && segments.every(({ samples }) => !samples))
  if (isEmpty) return { state: 'empty' }
  return {
    state: 'ok',
    durations: { window: from && to ? { from, to } : null, dispatched, segments },
  }
}

/** Whether tasks were assigned, but none has reached its next stage yet. */
export const hasNoSamples = ({ dispatched, segments }: StageDurations): boolean =>
  (dispatched ?? 0) > 0 && segments.length > 0 && segments.every(({ samples }) => samples === 0)

/** A bar chart of the median hours; stages without a median have no bar. */
export const stageChartOption = ({ segments }: StageDurations) => ({
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' } },
  grid: { left: 8, right: 64, top: 8, bottom: 4, containLabel: true },
  xAxis: { type: 'value', name: '小时', minInterval: 1 },
  yAxis: { type: 'category', inverse: true, data: segments.map(({ label }) => label) },
  series: [
    {
      type: 'bar',
      barMaxWidth: 10,
      itemStyle: { color: TD_COLORS.info },
      label: { show: true, position: 'right', formatter: '{c} 小时' },
      data: segments.map(({ medianHours }) => medianHours),
    },
  ],
})
