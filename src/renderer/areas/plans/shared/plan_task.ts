/** A plan item: something to do on a certain day. */
import { compareTexts } from '../../../../core/tools/collation'
import { idOf, int, validEntries, num, obj, str } from '../../../../core/tools/readers'
import { shape, text, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

/** Reads an id, which some responses about plans have as a string. */
export const planId = (value: unknown) => idOf(typeof value === 'string' ? Number(value) : value)

/** Cuts off the seconds that some responses have. */
const clock = (value: unknown) => str(value)?.slice(0, 5) || null

export const planTaskOf = shape(
  { id: planId },
  {
    title: text,
    description: text,
    priority: text,
    category: text,
    plan_date: text,
    /** Null for an all-day item. */
    planned_time: clock,
    end_time: clock,
    status: text,
    postpone_count: (value) => int(value) ?? 0,
    /** The name of the person who assigned the item; empty for the user's own items. */
    assigned_by: (value) => text(obj(value)?.name),
    completed_at: str,
    overdue: isTrue,
    /** The id of the recurring task that created the item. */
    recurring_id: num,
    todo_id: num,
    theme_row_id: num,
  },
)
export type PlanTask = Accepted<typeof planTaskOf>

export const planTasksOf = (response: unknown): PlanTask[] =>
  validEntries(obj(response)?.items, planTaskOf)

/**
 * Whether the service links plan items to tasks at all; null if the response has no items to check.
 */
export function linksPlans(response: unknown): boolean | null {
  const items = validEntries(obj(response)?.items, obj)
  return items.length === 0 ? null : items.some((item) => 'todo_id' in item)
}

/** Sorts all-day items after those with a time. */
const ALL_DAY = '~'
type Timed = Pick<PlanTask, 'plan_date' | 'planned_time' | 'id'>
export const byTime = (a: Timed, b: Timed): number =>
  compareTexts(a.planned_time || ALL_DAY, b.planned_time || ALL_DAY) || a.id - b.id
export const byDay = (a: Timed, b: Timed): number =>
  compareTexts(a.plan_date, b.plan_date) || byTime(a, b)
export const newestDayFirst = (a: Timed, b: Timed): number =>
  compareTexts(b.plan_date, a.plan_date) || byTime(a, b)
