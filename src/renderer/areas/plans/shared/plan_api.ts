import { api } from '../../../base/requests/api'

const BASE = '/api/plan'
const path = (...segments: (string | number)[]) =>
  [BASE, ...segments.map((segment) => encodeURIComponent(segment))].join('/')

type Id = string | number

/** A person's own plan: items of a day, repeating items, notes of a day, goals. */
export const planApi = Object.freeze({
  today: () => api.get(path('tasks', 'today')),
  tomorrow: () => api.get(path('tasks', 'tomorrow')),
  createTask: (body: unknown) => api.post(path('tasks'), body),
  setTaskStatus: (id: Id, status: 'pending' | 'completed' | 'cancelled') =>
    api.post(path('tasks', id, 'status'), { status }),
  postponeTask: (id: Id, body: unknown) => api.post(path('tasks', id, 'postpone'), body),
  deleteTask: (id: Id) => api.del(path('tasks', id)),
  reschedule: (id: Id, body: unknown) => api.post(path('tasks', id, 'reschedule'), body),

  recurring: () => api.get(path('recurring')),
  createRecurring: (body: unknown) => api.post(path('recurring'), body),
  updateRecurring: (id: Id, body: unknown) => api.patch(path('recurring', id), body),
  deleteRecurring: (id: Id) => api.del(path('recurring', id)),

  schedule: () => api.get(path('schedule')),
  saveSchedule: (body: unknown) => api.put(path('schedule'), body),
  daily: (date: string) => api.get(path('daily', date)),
  saveMorning: (date: string, body: unknown) => api.put(path('daily', date, 'morning'), body),
  saveEvening: (date: string, body: unknown) => api.put(path('daily', date, 'evening'), body),

  goals: () => api.get(path('goals')),
  goalStats: () => api.get(path('goals', 'stats')),
  createGoal: (body: unknown) => api.post(path('goals'), body),
  updateGoal: (id: Id, body: unknown) => api.patch(path('goals', id), body),
  deleteGoal: (id: Id) => api.del(path('goals', id)),
})
