import { canOpen } from '../../../routes/can_open'
import { navigateTd } from '../../../routes/routing'
import { focusTask } from '../../../routes/task_focus'

const DETAIL = ['tasks', 4] as const

export const canOpenTask = () => canOpen(...DETAIL)

/** Shows a task in full. */
export function openTask(id: number) {
  focusTask(id)
  navigateTd(...DETAIL)
}
