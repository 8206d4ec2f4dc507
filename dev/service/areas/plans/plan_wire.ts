/** Validates plan items in requests, and formats them for responses. */
import { isClock } from '../../../../src/core/tools/clocks'
import { daysBetween, isoDate } from '../../../../src/core/tools/days'
import { nonBlank, str } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import { isPlanOverdue } from '../../../../src/renderer/areas/plans/shared/plan_order'
import { Refusal } from '../../router'
import { dayOf } from '../../time'
import type { PlanItem } from './plan_stores'

export function day(value: unknown) {
  const text = isoDate(value)
  if (!text) throw new Refusal(422, '日期写成 2026-10-26 这样')
  return text
}

/**
 * Null, undefined and '' all mean that no time is set and become null. Anything else must pass
 * `isClock` or the request is refused.
 */
export function clock(value: unknown) {
  if (value === null || value === undefined || value === '') return null
  if (!isClock(value)) throw new Refusal(422, '时间写成 09:30 这样')
  return value
}

/** The fields of a new item, taken from a request. */
export function newTask(body: Rec) {
  const title = nonBlank(body.title)?.trim()
  // The length is checked after trimming, so surrounding spaces don't count towards the 200.
  if (!title || title.length > 200) throw new Refusal(422, '标题要写 1 到 200 个字')
  return {
    title,
    plan_date: day(body.plan_date),
    planned_time: clock(body.planned_time),
    end_time: clock(body.end_time),
    priority: str(body.priority) ?? 'medium',
    category: str(body.category) ?? '',
    description: str(body.description) ?? '',
  }
}

export function taskWire(task: PlanItem, now: number) {
  // Only pending items can be late. A plan date three days ago gives 3, and tomorrow gives -1,
  // which is raised to 0 below. An item planned for today has 0 overdue days whatever its time,
  // while `overdue` is decided separately by `isPlanOverdue`.
  const late = task.status === 'pending' ? (daysBetween(task.plan_date, dayOf(now)) ?? 0) : 0
  return {
    ...task,
    overdue: isPlanOverdue(task, now),
    overdue_days: Math.max(0, late),
    todo_key: null,
  }
}
