/** Sorts plan items, and checks whether they are overdue. */
import { compareTexts } from '../../../../core/tools/collation'
import { shanghaiNow } from '../../../../core/tools/days'
import { lookup } from '../../../../core/tools/readers'

export interface PlannedItem {
  readonly id: number
  readonly status: string
  readonly plan_date: string
  /** HH:MM; null for the whole day. */
  readonly planned_time: string | null
  readonly priority: string
}

const PRIORITY_RANK = Object.freeze({ high: 0, medium: 1, low: 2 })
const rankOf = (priority: string) => lookup(PRIORITY_RANK, priority) ?? 3

/** Sorts all-day items after those with a time. */
const ALL_DAY = '~'

/** Sorts by day, then by time with all-day items last, then by priority. */
export const compareTasks = (a: PlannedItem, b: PlannedItem): number =>
  compareTexts(a.plan_date, b.plan_date) ||
  compareTexts(a.planned_time || ALL_DAY, b.planned_time || ALL_DAY) ||
  rankOf(a.priority) - rankOf(b.priority) ||
  a.id - b.id

export const sortTasks = <T extends PlannedItem>(tasks: readonly T[]): T[] =>
  tasks.toSorted(compareTasks)

/** Whether the item is still open although its day, or its time today, has passed. */
export function isPlanOverdue(
  { status, plan_date, planned_time }: Omit<PlannedItem, 'id' | 'priority'>,
  now: number,
): boolean {
  if (status !== 'pending') return false
  const { date, time } = shanghaiNow(now)
  return plan_date === date ? (planned_time || ALL_DAY) < time : plan_date < date
}
