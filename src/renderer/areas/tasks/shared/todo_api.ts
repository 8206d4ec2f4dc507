import { api, pathsBelow } from '../../../base/requests/api'
import type { Params } from '../../../base/requests/api'

const BASE = '/api/plan/todo'

type Id = string | number
const path = pathsBelow(BASE)

export interface NewTodo {
  readonly title: string
  readonly urgency: 'normal' | 'urgent'
  readonly due_date?: string
  readonly detail?: string
}

export type SyncResult = 'effective' | 'rejected'

/** Requests about tasks, which the service calls todos. */
export const todoApi = Object.freeze({
  list: (params: Params) => api.get(BASE, params),
  get: (id: Id, params?: Params) => api.get(path(id), params),
  opened: (id: Id) => api.post(path(id, 'opened'), {}),
  rowOpened: (id: Id, rowKey: string) => api.post(path(id, 'rows', 'opened'), { row_key: rowKey }),

  /** The forms to fill in when a task is handled, by the id of the rule that created the task. */
  ruleForms: () => api.get(path('rule-forms')),
  /**
   * The people who can take over the task; without `id`, everybody to whom the user can assign
   * work.
   */
  assignees: (id?: Id) =>
    api.get(path('assignees'), id === undefined ? undefined : { todo_id: id }),
  customerReport: (id: Id, rowKey = '') =>
    api.get('/api/plan/customer-report', { todo_id: id, ...(rowKey && { row_key: rowKey }) }),
  rowShops: (id: Id) => api.get(path(id, 'rows', 'shops')),
  rowAction: (id: Id, action: string, body: unknown) => api.post(path(id, 'rows', action), body),
  /** Prepared materials for doing the task, such as scripts and links. */
  evidence: (id: Id) => api.get(path(id, 'evidence')),
  /** The verdicts on whether the task has helped, some days after its end. */
  recheck: (id: Id) => api.get(path(id, 'recheck')),

  create: (body: NewTodo) => api.post(BASE, body),
  claim: (id: Id) => api.post(path(id, 'claim')),
  report: (id: Id, body: unknown) => api.post(path(id, 'report'), body),
  submit: (id: Id, body: unknown = {}) => api.post(path(id, 'submit'), body),
  block: (id: Id, body: unknown) => api.post(path(id, 'block'), body),
  resume: (id: Id) => api.post(path(id, 'resume')),
  drop: (id: Id, body: unknown) => api.post(path(id, 'drop'), body),
  assign: (id: Id, body: unknown) => api.post(path(id, 'assign'), body),
  batchAssign: (body: { readonly todo_ids: readonly Id[]; readonly owner_id: Id }) =>
    api.post(path('batch-assign'), body),
  approve: (id: Id, note = '') => api.post(path(id, 'approve'), { note }),
  reject: (id: Id, reason: string) => api.post(path(id, 'reject'), { reason }),
  accept: (id: Id, note = '') => api.post(path(id, 'accept'), { note }),
  reopen: (id: Id) => api.post(path(id, 'reopen')),
  nudge: (id: Id) => api.post(path(id, 'nudge')),
  /** Manually confirms or rejects a result that the source system hasn't confirmed. */
  syncResolve: (id: Id, result: SyncResult, note = '') =>
    api.post(path(id, 'sync-resolve'), { result, note }),
})

export type TodoApi = typeof todoApi
