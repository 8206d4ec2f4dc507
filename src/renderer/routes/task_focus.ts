import { reactive } from 'vue'
import { registerReset } from '../base/resets'

/** The task that the task-detail screen opens next, and the last one that it took. */
export const taskFocus = reactive<{ id: number | null; consumedId: number | null }>({
  id: null,
  consumedId: null,
})

/** Hands a task to the task-detail screen, also when it was the last one there. */
export function focusTask(id: number) {
  taskFocus.consumedId = null
  taskFocus.id = id
}

registerReset(() => {
  taskFocus.id = null
})
