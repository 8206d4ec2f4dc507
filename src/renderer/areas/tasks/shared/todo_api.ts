import { api } from '../../../base/requests/api'
import type { Params } from '../../../base/requests/api'

const BASE = '/api/plan/todo'

export interface NewTodo {
  readonly title: string
  readonly urgency: 'normal' | 'urgent'
  readonly due_date?: string
  readonly detail?: string
}

/** The to-dos that people hand to each other. */
export const todoApi = Object.freeze({
  list: (params: Params) => api.get(BASE, params),
  create: (body: NewTodo) => api.post(BASE, body),
})
