/*
 * Turns calls about plans into HTTP requests below one base path, and tells screens when plans
 * have changed. Reads return the response of `api` directly. Requests that change plan items,
 * recurring tasks, notes or goals pass through `signalChange`, which raises the shared
 * `planChanges` count and then hands the same response to the caller.
 */
import { shallowRef } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { api, pathsBelow } from '../../../base/requests/api'

/**
 * Pass ids and dates as separate arguments, not joined into one string: each argument is escaped
 * as one segment, so that the id `7/../admin` becomes `7%2F..%2Fadmin` and cannot lead to another
 * path.
 */
const path = pathsBelow('/api/plan')

type Id = string | number

/** HTTP statuses for an item that was deleted or changed elsewhere: the lists are out of date. */
const OUTDATED = [404, 409]

/** Counts changes to plans. Screens that show the user's plans reload when the count changes. */
export const planChanges = shallowRef(0)

/**
 * A 404 or 409 counts as a change too, since it shows that the lists on screen are outdated. Other
 * failures, such as a 500, leave the count alone, and so does a rejected promise, which goes on to
 * the caller.
 */
async function signalChange(request: Promise<ApiResult>): Promise<ApiResult> {
  const response = await request
  if (response.ok || OUTDATED.includes(response.status)) planChanges.value += 1
  return response
}

/** Dates as YYYY-MM-DD, both included. */
export interface DayRange {
  readonly from: string
  readonly to: string
}

/** Requests for plan items, reminders, shifts, recurring tasks, daily notes and goals. */
export const planApi = Object.freeze({
  today: () => api.get(path('tasks', 'today')),
  tomorrow: () => api.get(path('tasks', 'tomorrow')),
  // Without a status, the spread adds no key at all, so the query holds just the two dates.
  tasks: (days: DayRange, status?: 'pending') =>
    api.get(path('tasks'), { ...days, ...(status && { status }) }),
  createTask: (body: unknown) => signalChange(api.post(path('tasks'), body)),
  setTaskStatus: (id: Id, status: 'pending' | 'completed' | 'cancelled') =>
    signalChange(api.post(path('tasks', id, 'status'), { status })),
  /** Unused: the screens postpone items with `reschedule`. */
  postponeTask: (id: Id, body: unknown) =>
    signalChange(api.post(path('tasks', id, 'postpone'), body)),
  // Deleting an item that is already gone gives a 404, which still makes the lists reload and drop
  // it.
  deleteTask: (id: Id) => signalChange(api.del(path('tasks', id))),
  reschedule: (id: Id, body: unknown) =>
    signalChange(api.post(path('tasks', id, 'reschedule'), body)),

  reminders: (limit: number, offset: number) => api.get(path('reminders'), { limit, offset }),
  // Snoozing, responding and `handOver` do not raise `planChanges`, so a screen that shows their
  // result has to reload by itself.
  snooze: (id: Id, minutes: number) => api.post(path('reminders', id, 'snooze'), { minutes }),
  respond: (id: Id) => api.post(path('reminders', id, 'respond')),

  shifts: () => api.get(path('shifts')),
  colleagues: () => api.get(path('shifts', 'people')),
  handOver: (body: unknown) => api.post(path('shifts'), body),

  members: () => api.get(path('admin', 'members')),
  memberTasks: (member: Id, days: DayRange) =>
    api.get(path('admin', 'members', member, 'tasks'), { ...days }),
  memberNotes: (member: Id, days: DayRange) =>
    api.get(path('admin', 'members', member, 'daily'), { ...days }),
  assignTask: (member: Id, body: unknown) =>
    signalChange(api.post(path('admin', 'members', member, 'tasks'), body)),

  recurring: () => api.get(path('recurring')),
  createRecurring: (body: unknown) => signalChange(api.post(path('recurring'), body)),
  updateRecurring: (id: Id, body: unknown) => signalChange(api.patch(path('recurring', id), body)),
  deleteRecurring: (id: Id) => signalChange(api.del(path('recurring', id))),

  schedule: () => api.get(path('schedule')),
  saveSchedule: (body: unknown) => signalChange(api.put(path('schedule'), body)),
  daily: (date: string) => api.get(path('daily', date)),
  notes: (days: DayRange) => api.get(path('daily'), { ...days }),
  // Morning and evening are saved by separate requests for the same date, so saving one sends
  // nothing about the other.
  saveMorning: (date: string, body: unknown) =>
    signalChange(api.put(path('daily', date, 'morning'), body)),
  saveEvening: (date: string, body: unknown) =>
    signalChange(api.put(path('daily', date, 'evening'), body)),

  goals: () => api.get(path('goals')),
  goalStats: () => api.get(path('goals', 'stats')),
  createGoal: (body: unknown) => signalChange(api.post(path('goals'), body)),
  updateGoal: (id: Id, body: unknown) => signalChange(api.patch(path('goals', id), body)),
  deleteGoal: (id: Id) => signalChange(api.del(path('goals', id))),
  goal: (id: Id) => api.get(path('goals', id)),
  addMilestone: (goal: Id, body: unknown) =>
    signalChange(api.post(path('goals', goal, 'milestones'), body)),
  // Milestones are addressed below their goal, so both ids are needed, the goal's first.
  setMilestoneStatus: (goal: Id, id: Id, status: 'pending' | 'completed') =>
    signalChange(api.patch(path('goals', goal, 'milestones', id), { status })),
  deleteMilestone: (goal: Id, id: Id) =>
    signalChange(api.del(path('goals', goal, 'milestones', id))),
})
export type PlanApi = typeof planApi
