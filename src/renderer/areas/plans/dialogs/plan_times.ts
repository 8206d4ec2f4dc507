/** Checks the date and times of a plan item, and prepares them for rescheduling. */
import { isClock, minutesOf } from '../../../../core/tools/clocks'
import type { PlanTask } from '../shared/plan_task'

/** Times as HH:MM; empty if not set. */
export interface PlanTimes {
  readonly start: string
  readonly end: string
}

/** An invalid field, with the message for the user. */
export interface TimeIssue {
  readonly field: 'date' | 'start' | 'end'
  readonly text: string
}

export const START_REQUIRED: TimeIssue = { field: 'start', text: '请填写开始时间' }

/**
 * Returns the first problem with the times, or null. Both may be empty, and a start may stand
 * alone, but an end needs a start. Both belong to the same day, so the end must be strictly later:
 * 09:00 to 09:00 is refused, and so is 22:00 to 01:00.
 */
export function timeIssue({ start, end }: PlanTimes): TimeIssue | null {
  if (start !== '' && !isClock(start))
    return { field: 'start', text: '开始时间格式不对，请重新选择' }
  if (end === '') return null
  if (!isClock(end)) return { field: 'end', text: '结束时间格式不对，请重新选择' }
  if (start === '') return { field: 'start', text: '填了结束时间，请先填开始时间' }
  return minutesOf(end) > minutesOf(start) ? null : { field: 'end', text: '结束时间要晚于开始时间' }
}

export interface Reschedule {
  readonly plan_date: string
  readonly planned_time: string | null
  readonly end_time: string | null
}

export interface RescheduleFields extends PlanTimes {
  readonly date: string
}

/**
 * Proposes the item's own date unless it's past: 2026-02-27 becomes 2026-03-02 if that is today.
 */
export const rescheduleDefaults = (
  { plan_date, planned_time, end_time }: PlanTask,
  today: string,
): RescheduleFields => ({
  date: plan_date >= today ? plan_date : today,
  start: planned_time ?? '',
  end: end_time ?? '',
})

export function rescheduleIssue(fields: RescheduleFields, today: string): TimeIssue | null {
  if (!fields.date) return { field: 'date', text: '请选择要改到哪一天' }
  // Dates as YYYY-MM-DD sort as text in calendar order. Today itself is allowed.
  if (fields.date < today) return { field: 'date', text: '不能改到过去的日子' }
  return timeIssue(fields)
}

/**
 * Turns empty times into null, so that the request clears them.
 */
export const rescheduleBody = ({ date, start, end }: RescheduleFields): Reschedule => ({
  plan_date: date,
  planned_time: start || null,
  end_time: end || null,
})
