import { api } from '../../../base/requests/api'

const BASE = '/api/plan/todo-workbench'

export interface TaskFeedback {
  readonly todo_id: number
  /** Whether the feedback is about this task or about the rule that created it. */
  readonly scope: 'todo' | 'rule'
  readonly choice: string
  readonly ai_verdict?: 'right' | 'wrong' | 'unreviewed'
  readonly reason?: string
}

/** Sends people's feedback on tasks and reminders to the service, and loads its summary. */
export const todoWorkbenchApi = Object.freeze({
  /** Which kinds of feedback are switched on. */
  features: () => api.get(`${BASE}/features`),
  feedback: (body: TaskFeedback) => api.post(`${BASE}/feedback`, body),
  reminderFeedback: (body: object) => api.post(`${BASE}/reminder-feedback`, body),
  reminderSummary: () => api.get(`${BASE}/reminder-feedback/summary`),
  reminderExport: () => api.bytes(`${BASE}/reminder-feedback/export`),
})
export type TodoWorkbenchApi = typeof todoWorkbenchApi
