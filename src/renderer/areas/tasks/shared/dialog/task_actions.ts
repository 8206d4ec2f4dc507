import { shallowReactive } from 'vue'
import type { TodoTask } from '../task'
import type { TaskActionKind } from './action_fields'
import { createTaskAction } from './task_action'
import type { ActionMore, TaskAction, TaskActionDeps } from './task_action'

/**
 * What a screen owns to act on tasks in the one dialog for it.
 *
 *     const actions = createTaskActions({ todos: todoApi, ...screenMeans, done: reload })
 *     actions.open('report', task)
 *
 *     <task_dialog :actions="actions" />
 */
export function createTaskActions(deps: TaskActionDeps) {
  const state = shallowReactive({ action: null as TaskAction | null })

  return Object.freeze({
    state,
    open(kind: TaskActionKind, task: TodoTask, more: ActionMore = {}) {
      state.action = createTaskAction(kind, task, more, deps)
    },
  })
}

export type TaskActions = ReturnType<typeof createTaskActions>
