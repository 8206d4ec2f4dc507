/** The rows of the home page: today's plan and the latest reminders. */
import { compareTexts } from '../../../../core/tools/collation'
import { list, obj, lookup, readable } from '../../../../core/tools/readers'
import { firstOfEach, reminderOf } from '../../messages/shared/reminder_sources'
import type { Reminder } from '../../messages/shared/reminder_sources'
import { isPlanOverdue } from '../../plans/shared/plan_order'
import { planTaskOf } from '../../plans/shared/plan_task'
import type { PlanTask } from '../../plans/shared/plan_task'

export interface PlanRow {
  readonly id: number
  readonly time: string
  readonly title: string
  readonly state: '已完成' | '已逾期' | '待办'
}

function stateOf(task: PlanTask, now: number): PlanRow['state'] {
  if (task.status !== 'pending') return '已完成'
  return isPlanOverdue(task, now) ? '已逾期' : '待办'
}

/** Today's plan, in the service's order. */
export const planRowsOf = (response: unknown, now: number): PlanRow[] | null =>
  readable(obj(response)?.items, planTaskOf)?.map((task) => ({
    id: task.id,
    time: task.planned_time || '全天',
    title: task.title,
    state: stateOf(task, now),
  })) ?? null

/** One page of the inbox. `next` is the id of its last reminder, or null on the last page. */
export function inboxPageOf(response: unknown, pageSize: number) {
  const entries = obj(response)?.items
  const items = readable(entries, reminderOf)
  const isLast = list(entries).length < pageSize
  return items && { items, next: isLast ? null : (items.at(-1)?.id ?? null) }
}

const SHOWN = 10

const SOURCE_LABELS = { fenxi: '日跑推送', local: '日跑推送', plan: '工作计划' }

/** Shortens 2026-03-02T07:10:00+08:00 to 03-02 07:10. Other texts stay as they are. */
const shortTime = (time: string) => time.replace(/^\d{4}-(\d\d-\d\d)[ T](\d\d:\d\d).*$/s, '$1 $2')

/** Whether enough reminders are loaded: further pages have only older reminders. */
export const hasEnoughReminders = (reminders: readonly Reminder[]) =>
  firstOfEach(reminders, SHOWN).length >= SHOWN

export const latestReminders = (reminders: readonly Reminder[]) =>
  firstOfEach(reminders, SHOWN)
    .sort((a, b) => compareTexts(b.createdAt, a.createdAt))
    .slice(0, SHOWN)
    .map(({ id, source, title, createdAt, readAt }) => ({
      id,
      source: lookup(SOURCE_LABELS, source) ?? '',
      title,
      time: shortTime(createdAt),
      isUnread: readAt === null,
    }))
