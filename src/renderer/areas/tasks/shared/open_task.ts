import { canOpen } from '../../../routes/can_open'
import { goTo } from '../../../routes/routing'
import { focusTask } from '../../../routes/task_focus'

export const canOpenTask = () => canOpen('tasks/detail')

/** Opens a task on the task-detail screen. */
export function openTask(id: number) {
  focusTask(id)
  goTo('tasks/detail')
}
