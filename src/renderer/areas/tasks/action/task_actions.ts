import { shallowReactive } from 'vue'
import type { CardRow } from '../shared/card_rows'
import type { Task } from '../shared/task'
import type { TaskActionKind } from './action_fields'
import { createTaskAction } from './task_action'
import type { TaskAction, TaskActionDeps } from './task_action'

export interface ActionMore {
  /** Of a task that is split into rows, those to handle, accept or send back. */
  readonly rows?: readonly CardRow[]
  /** What the note begins with. */
  readonly prefill?: string
}

/**
 * What a screen owns to act on tasks, in the one dialog for it.
 *
 *     const actions = createTaskActions({ todos: todoApi, ...screenDeps, done: reload })
 *     actions.open('report', task)
 *
 *     <task_dialog :actions="actions" />
 */
export function createTaskActions(deps: TaskActionDeps) {
  const state = shallowReactive({ action: null as TaskAction | null })

  return Object.freeze({
    state,
    open(kind: TaskActionKind, task: Task, { rows = [], prefill = '' }: ActionMore = {}) {
      state.action = createTaskAction({ kind, task, rows }, prefill, deps)
    },
    /** For a task that was read again: rows that somebody else has answered leave the dialog. */
    renew: (task: Task) => state.action?.renew(task),
  })
}

export type TaskActions = ReturnType<typeof createTaskActions>
