import { addDays, dateOnly } from '../../../../core/tools/days'
import { isEnded } from '../shared/task'
import type { Task } from '../shared/task'

/** How many days after a task's end the service checks whether the task has helped. */
export const RECHECK_DAYS = [7, 14, 28] as const

export const recheckDayLabel = (day: number) => `第 ${day} 天`

export interface RecheckMilestone {
  readonly key: string
  readonly label: string
  readonly date: string
  readonly state: '未到' | '已到期'
}

/**
 * The dates of the rechecks, counted from the task's end, or from its creation while it is open.
 */
export function recheckNodes(task: Task, today: string): RecheckMilestone[] {
  const base = dateOnly(isEnded(task) ? task.doneAt : task.createdAt)
  if (base === '') return []
  return RECHECK_DAYS.map((day) => {
    const date = addDays(base, day)
    return {
      key: `d${day}`,
      label: recheckDayLabel(day),
      date,
      state: date > today ? '未到' : '已到期',
    }
  })
}
