import { reactive } from 'vue'
import { registerReset } from '../base/resets'

/** `id` is the task that the task screens open next, `consumedId` the last one opened that way. */
export const taskFocus = reactive<{ id: number | null; consumedId: number | null }>({
  id: null,
  consumedId: null,
})

/** Makes the task screens open a task, even if it was the last one that they opened. */
export function focusTask(id: number) {
  taskFocus.consumedId = null
  taskFocus.id = id
}

registerReset(() => {
  taskFocus.id = null
})
