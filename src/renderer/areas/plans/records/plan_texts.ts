/** Labels and texts for plan items, goals and reminders. */
import { formatTime } from '../../../../core/tools/days'
import { DASH } from '../../../../core/tools/numbers'
import { lookup } from '../../../../core/tools/readers'
import { asReason, textByStatus } from '../../../base/requests/status_text'
import type { Failure } from '../../../base/requests/status_text'
import type { PlanTask } from '../shared/plan_task'

type Texts = Readonly<Record<string, string>>

interface Choice {
  readonly value: string
  readonly label: string
}
/**
 * Compares the value exactly; one that isn't among the choices gives `other`, which each caller
 * picks to suit its field.
 */
const labelOf = (choices: readonly Choice[], value: string, other: string) =>
  choices.find((choice) => choice.value === value)?.label ?? other

export const PRIORITIES = Object.freeze([
  { value: 'high', label: '高' },
  { value: 'medium', label: '中' },
  { value: 'low', label: '低' },
])
/**
 * An empty or unknown priority reads the same as `medium`.
 */
export const priorityText = (priority: string): string => labelOf(PRIORITIES, priority, '中')

export const CATEGORIES = Object.freeze([
  { value: 'work', label: '工作' },
  { value: 'personal', label: '个人' },
  { value: 'learning', label: '学习' },
  { value: 'health', label: '健康' },
])
/**
 * The empty string needs its own case, as the fallback is the category itself and would show a
 * blank. An unlisted category such as `travel` appears as it was stored.
 */
export const categoryText = (category: string): string =>
  category === '' ? '未填分类' : labelOf(CATEGORIES, category, category)

export const GOAL_STATUSES = Object.freeze([
  { value: 'active', label: '进行中' },
  { value: 'completed', label: '已完成' },
  { value: 'paused', label: '已暂停' },
  { value: 'abandoned', label: '已放弃' },
])
/**
 * Any unlisted status, the empty one included, is shown as an active goal.
 */
export const goalStatusText = (status: string): string => labelOf(GOAL_STATUSES, status, '进行中')

const STATUSES: Texts = { completed: '已完成', cancelled: '已取消', expired: '已过期' }
/**
 * A listed status wins over `overdue`: a completed item stays 已完成 even if it is flagged as
 * overdue. The flag decides only for the others, such as `pending`.
 */
export const planStatusText = ({ status, overdue }: Pick<PlanTask, 'status' | 'overdue'>): string =>
  lookup(STATUSES, status) ?? (overdue ? '已逾期' : '待办')

const REMINDER_STATUSES: Texts = {
  pending: '待提醒',
  sent: '已提醒',
  responded: '已处理',
  escalated: '已升级',
  expired: '已过期',
  cancelled: '已取消',
}
/**
 * An unknown status is shown raw, whereas an unknown kind below gets a general label.
 */
export const reminderStatusText = (status: string): string =>
  lookup(REMINDER_STATUSES, status) ?? status

const REMINDER_KINDS: Texts = {
  task: '计划事项',
  morning: '早计划',
  evening: '晚总结',
  assigned: '下属计划',
}
export const reminderKindText = (kind: string): string => lookup(REMINDER_KINDS, kind) ?? '计划提醒'

export function timeRange({
  planned_time,
  end_time,
}: Pick<PlanTask, 'planned_time' | 'end_time'>): string {
  // Without a start the item counts as all-day, and an end time on its own is ignored.
  if (!planned_time) return '全天'
  return end_time ? `${planned_time}–${end_time}` : planned_time
}

/**
 * Sixteen characters hold a date and time such as 2026-03-02 09:30.
 */
const LENGTH_TO_MINUTES = 16
/** Formats date and time without seconds. */
export function planTimeText(iso: string | null): string {
  // Null and empty input take the value `DASH` directly, so that they and a `DASH` returned by
  // `formatTime` end in the same 缺数.
  const time = iso ? formatTime(iso) : DASH
  return time === DASH ? '缺数' : time.slice(0, LENGTH_TO_MINUTES)
}

/**
 * `||` rather than `??`, so that an empty name also reads as 本人.
 */
export const ownerOf = ({ assigned_by }: Pick<PlanTask, 'assigned_by'>) => assigned_by || '本人'

const failureText = textByStatus({}, '请稍后重试', true)
/** The reason for a failed request, to be put in brackets as in 改期没成功（…）. */
export const planFailureText = (failure: Failure) => asReason(failureText(failure))
