/** Filters, sorts and formats the plan items in the today drawer. */
import { TONE_TAG, toneOf } from '../../../core/priority_tone'
import { compareTexts } from '../../../core/tools/collation'
import { shanghaiNow } from '../../../core/tools/days'
import { compareTasks, sortTasks } from '../../areas/plans/shared/plan_order'
import type { PlannedItem } from '../../areas/plans/shared/plan_order'

export interface PlanItem extends PlannedItem {
  readonly title: string
}
type Items = readonly PlanItem[]

const open = (items: Items) => items.filter(({ status }) => status === 'pending')

/** The open items of today, sorted by time. */
export const openToday = (items: Items) => sortTasks(open(items))

/** The overdue items, the latest day first. */
export const openOverdue = (items: Items) =>
  open(items).sort((a, b) => compareTexts(b.plan_date, a.plan_date) || compareTasks(a, b))

/** The time of an item of today, or the date of an overdue one, with the colour of the row. */
export function rowTexts({ plan_date, planned_time, priority }: PlanItem, now: number) {
  const isLate = plan_date < shanghaiNow(now).date
  return {
    when: isLate ? plan_date.slice(5) : planned_time || '未定时间',
    tone: TONE_TAG[isLate ? 'high' : toneOf(priority)],
  }
}
