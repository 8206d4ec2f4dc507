/** The person's plan items in the drawer of the day: which ones, in what order and words. */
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

/** What is due today, in the order of the day. */
export const openToday = (items: Items) => sortTasks(open(items))

/** What is late, the most recent day first. */
export const openOverdue = (items: Items) =>
  open(items).sort((a, b) => compareTexts(b.plan_date, a.plan_date) || compareTasks(a, b))

/** The time of today, or the day of what is late. */
export function wordsOf({ plan_date, planned_time, priority }: PlanItem, now: number) {
  const isLate = plan_date < shanghaiNow(now).date
  return {
    when: isLate ? plan_date.slice(5) : planned_time || '未定时间',
    tone: TONE_TAG[isLate ? 'high' : toneOf(priority)],
  }
}
