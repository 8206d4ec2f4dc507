/** One thing that somebody means to do on a day. */
import { compareTexts } from '../../../../core/tools/collation'
import { idOf, int, validEntries, num, obj, str } from '../../../../core/tools/readers'
import { shape, text, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

/** The number of a plan, a goal or a person; some answers write it as a text. */
export const planId = (value: unknown) => idOf(typeof value === 'string' ? Number(value) : value)

/** Some answers have seconds, which no plan needs. */
const clock = (value: unknown) => str(value)?.slice(0, 5) || null

export const planTaskOf = shape(
  { id: planId },
  {
    title: text,
    description: text,
    priority: text,
    category: text,
    plan_date: text,
    /** Null for the whole day. */
    planned_time: clock,
    end_time: clock,
    status: text,
    postpone_count: (value) => int(value) ?? 0,
    /** The boss who has given it; empty for one's own. */
    assigned_by: (value) => text(obj(value)?.name),
    completed_at: str,
    overdue: isTrue,
    /** The rule that has made it. */
    recurring_id: num,
    todo_id: num,
    theme_row_id: num,
  },
)
export type PlanTask = Accepted<typeof planTaskOf>

export const planTasksOf = (response: unknown): PlanTask[] =>
  validEntries(obj(response)?.items, planTaskOf)

/** Whether the service links plans to tasks at all; null when it can't be told. */
export function linksPlans(response: unknown): boolean | null {
  const items = validEntries(obj(response)?.items, obj)
  return items.length === 0 ? null : items.some((item) => 'todo_id' in item)
}

/** The day before the others; items of the whole day after those with a time. */
const ALL_DAY = '~'
type Timed = Pick<PlanTask, 'plan_date' | 'planned_time' | 'id'>
export const byTime = (a: Timed, b: Timed): number =>
  compareTexts(a.planned_time || ALL_DAY, b.planned_time || ALL_DAY) || a.id - b.id
export const byDay = (a: Timed, b: Timed): number =>
  compareTexts(a.plan_date, b.plan_date) || byTime(a, b)
export const newestDayFirst = (a: Timed, b: Timed): number =>
  compareTexts(b.plan_date, a.plan_date) || byTime(a, b)
