/** Goals with their milestones, as table rows and as a progress chart. */
import { compareTexts } from '../../../../core/tools/collation'
import { validEntries, obj, str } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { TD_COLORS } from '../../../kit/charts/td_colors'
import type { Goal } from '../records/goal'
import { planId } from '../shared/plan_task'

/**
 * Both the goals load and the check after a milestone deletion read milestones through this shape.
 * Code that uses `target_date` treats an empty value as no date, which is why `nextStep` falls
 * back with `||` and `isLate` tests it first.
 */
const milestoneOf = shape({ id: planId }, { title: text, status: text, target_date: str })
export type Milestone = Accepted<typeof milestoneOf>

export const milestonesOf = (response: unknown): Milestone[] =>
  validEntries(obj(response)?.milestones, milestoneOf)

/**
 * Any status other than 'completed' counts as open, so an unfamiliar status still shows up in
 * `nextStep` and can be late.
 */
export const isDone = ({ status }: Pick<Milestone, 'status'>) => status === 'completed'

/** Whether an open milestone is past its target date. */
export const isLate = (step: Milestone | null | undefined, today: string) =>
  Boolean(step?.target_date && !isDone(step) && step.target_date < today)

/**
 * An empty `steps` list means that the goal has no milestones, which counts as 0. Null means
 * unknown, and totals over several goals then become unknown too, so don't replace one with the
 * other.
 */
export interface GoalSteps {
  readonly goal: Goal
  /** Null if the milestones haven't loaded. */
  readonly steps: readonly Milestone[] | null
}

/** Sorts milestones without a target date last. */
const SOME_DAY = '~'

/** The open milestone that is due first. */
export const nextStep = ({ steps }: GoalSteps): Milestone | undefined =>
  (steps ?? [])
    .filter((step) => !isDone(step))
    .sort((a, b) => compareTexts(a.target_date || SOME_DAY, b.target_date || SOME_DAY))[0]

/** A row of the table: a goal, or one of the milestones below it. */
export interface GoalRow {
  /**
   * The prefix keeps keys unique, since a goal and a milestone may both have the id 1.
   */
  readonly key: string
  /**
   * On a milestone's row this is the goal it belongs to.
   */
  readonly entry: GoalSteps
  /**
   * Null on the row of the goal itself.
   */
  readonly step: Milestone | null
}

/**
 * Puts each goal directly above its milestones, which keep their given order. A goal with two
 * milestones gives three rows; one whose milestones haven't loaded gives just its own row.
 */
export const goalRows = (goals: readonly GoalSteps[]): GoalRow[] =>
  goals.flatMap((entry) => [
    { key: `goal ${entry.goal.id}`, entry, step: null },
    ...(entry.steps ?? []).map((step) => ({ key: `step ${step.id}`, entry, step })),
  ])

const GOOD = 100
/**
 * Also the limit in `slowest`: a goal at exactly 50 gets the middle colour and isn't reported as
 * slow.
 */
const FAIR = 50
const colorOf = (progress: number) => {
  if (progress >= GOOD) return TD_COLORS.good
  return progress >= FAIR ? TD_COLORS.info : TD_COLORS.warn
}

/** The goal with the least progress, if that is below 50 %. */
export const slowest = (goals: readonly GoalSteps[]): Goal | undefined =>
  goals
    .map(({ goal }) => goal)
    .filter(({ progress }) => progress < FAIR)
    .sort((a, b) => a.progress - b.progress)[0]

/**
 * Allows 44 per goal plus 40, kept between 140 and 360: 2 goals give 128, raised to 140; 3 give
 * 172; 8 give 392, cut to 360.
 */
export const chartHeight = (goals: number) => Math.min(360, Math.max(140, 44 * goals + 40))

/**
 * The titles on the y axis and the bars are matched by index, so both must be mapped from `goals`
 * in the same order. `inverse` puts the first goal at the top.
 */
export const progressChart = (goals: readonly GoalSteps[]) => ({
  animationDuration: 400,
  textStyle: { color: TD_COLORS.ink2, fontSize: 14 },
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' } },
  grid: { left: 8, right: 44, top: 10, bottom: 4, containLabel: true },
  xAxis: {
    type: 'value',
    max: 100,
    axisLabel: { formatter: '{value}%', fontSize: 12, color: TD_COLORS.ink3 },
    splitLine: { lineStyle: { color: TD_COLORS.grid } },
  },
  yAxis: {
    type: 'category',
    inverse: true,
    data: goals.map(({ goal }) => goal.title),
    axisLine: { lineStyle: { color: TD_COLORS.line } },
    axisTick: { show: false },
    axisLabel: { fontSize: 12, color: TD_COLORS.ink2, width: 170, overflow: 'truncate' },
  },
  series: [
    {
      name: '进度',
      type: 'bar',
      barWidth: 12,
      data: goals.map(({ goal: { progress } }) => ({
        value: progress,
        itemStyle: { color: colorOf(progress), borderRadius: [0, 3, 3, 0] },
      })),
      label: {
        show: true,
        position: 'right',
        fontSize: 12,
        color: TD_COLORS.ink2,
        formatter: '{c}%',
      },
    },
  ],
})
