/** The lanes (时间段) of the schedule, such as today or overdue, and the plan items in each. */
import { addDays, mondayOf } from '../../../../core/tools/days'
import { dayName } from '../records/week_notes'
import { byDay, byTime, newestDayFirst } from '../shared/plan_task'
import type { PlanTask } from '../shared/plan_task'

export const LANES = Object.freeze({
  today: '今天',
  tomorrow: '明天',
  week: '本周',
  goals: '目标',
  late: '本周逾期',
  yearLate: '近一年逾期',
})
export type Lane = keyof typeof LANES

export interface PlanLists {
  readonly today: readonly PlanTask[]
  readonly tomorrow: readonly PlanTask[]
  readonly week: readonly PlanTask[]
  /** Items of the past year that are still open. */
  readonly overdue: readonly PlanTask[]
}

/**
 * Reads only the lists that the lane needs, so that Vue doesn't update the table when another list
 * loads.
 */
export function laneTasks(lane: Lane, lists: PlanLists): PlanTask[] {
  if (lane === 'today') return lists.today.toSorted(byTime)
  if (lane === 'tomorrow') return lists.tomorrow.toSorted(byTime)
  if (lane === 'late') return lists.week.filter((task) => task.overdue).sort(byDay)
  if (lane === 'yearLate') return lists.overdue.toSorted(newestDayFirst)
  if (lane === 'goals') return []
  const late = new Set(lists.overdue.map(({ id }) => id))
  return lists.week.filter(({ id }) => !late.has(id)).sort(byDay)
}

/** The date in front of an item's time, for lanes with several days. */
export function dayPrefix(lane: Lane, { plan_date }: PlanTask): string {
  if (lane === 'yearLate') return `${plan_date} `
  return lane === 'week' || lane === 'late' ? `${plan_date.slice(5)} ` : ''
}

export function calendarDays(today: string, week: readonly PlanTask[]) {
  return Array.from({ length: 7 }, (_, at) => {
    const day = addDays(mondayOf(today), at)
    const tasks = week.filter(({ plan_date }) => plan_date === day).sort(byTime)
    return {
      day,
      name: dayName(day),
      count: tasks.length,
      first: tasks[0]?.title ?? '没有安排',
      isLate: tasks.some(({ overdue }) => overdue),
    }
  })
}
