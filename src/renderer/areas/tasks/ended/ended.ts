/** Filters and dates of ended tasks. */
import { dateOnly } from '../../../../core/tools/days'
import { closeCategoryOf } from '../evidence/recheck'
import type { Task } from '../shared/task'
import { MISSING } from '../task_list/list_texts'
import { searchedText } from '../task_list/task_list'

/** Recheck results and feedback are loaded only for this many of the latest tasks. */
export const MAX_RECHECKED = 20

export const NO_FILTER = { keyword: '', day: '' }

export function filterTasks(
  tasks: readonly Task[],
  way: string,
  { keyword, day }: typeof NO_FILTER,
  feedbackOf: (task: Task) => string,
): readonly Task[] {
  const text = keyword.trim()
  return tasks.filter(
    (task) =>
      (way === 'all' || closeCategoryOf(task) === way) &&
      (!day || dateOnly(task.doneAt) === day) &&
      (!text || (searchedText(task) + feedbackOf(task)).includes(text)),
  )
}

/** The date on which the task ended, without the year. */
export const endedOn = ({ doneAt }: Task): string => dateOnly(doneAt).slice(5) || MISSING
