import { reactive } from 'vue'
import { registerReset } from '../base/resets'

/** `id` is the task that the task screens should open, `consumedId` the last one they opened. */
export const taskFocus = reactive<{ id: number | null; consumedId: number | null }>({
  id: null,
  consumedId: null,
})

/** Makes the task screens open a task, even if they opened the same task last time. */
export function focusTask(id: number) {
  taskFocus.consumedId = null
  taskFocus.id = id
}

registerReset(() => {
  taskFocus.id = null
})
