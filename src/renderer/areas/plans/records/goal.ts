/** A goal with its progress, as entered by the user. */
import { validEntries, num, obj, str } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { planId } from '../shared/plan_task'

/**
 * A `progress` for which `num` yields nothing becomes 0, so code that shows a goal has a number to
 * work with and needn't handle a missing percentage.
 */
const goalOf = shape(
  { id: planId },
  {
    title: text,
    description: text,
    category: text,
    priority: text,
    status: text,
    target_date: str,
    /** In percent. */
    progress: (value) => num(value) ?? 0,
    completed_at: str,
  },
)
/**
 * Derived from `goalOf`, so a field added there reaches this type without a second edit.
 */
export type Goal = Accepted<typeof goalOf>

export const goalsOf = (response: unknown): Goal[] => validEntries(obj(response)?.items, goalOf)
