import { shallowReactive } from 'vue'
import type { CardRow } from '../shared/card_rows'
import type { Task } from '../shared/task'
import type { TaskActionKind } from './action_fields'
import { createTaskAction } from './task_action'
import type { TaskAction, TaskActionDeps } from './task_action'

export interface ActionMore {
  /** The rows to handle, accept or reject, if the task is split into rows. */
  readonly rows?: readonly CardRow[]
  /** The initial text of the note. */
  readonly prefill?: string
}

/**
 * Opens the action dialog for tasks. Each screen creates its own instance, or one for each task,
 * and renders the dialog.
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
    /**
     * Removes rows that have been handled meanwhile from the dialog. Call it after reloading the
     * task.
     */
    renew: (task: Task) => state.action?.renew(task),
  })
}

export type TaskActions = ReturnType<typeof createTaskActions>
