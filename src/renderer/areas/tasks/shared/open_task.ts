import { canOpen } from '../../../routes/can_open'
import { goTo } from '../../../routes/routing'
import { focusTask } from '../../../routes/task_focus'

export const canOpenTask = () => canOpen('tasks/detail')

/** Shows a task in full. */
export function openTask(id: number) {
  focusTask(id)
  goTo('tasks/detail')
}
