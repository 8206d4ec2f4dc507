/** Reads open reminders from the service's list of tasks. */
import { nonBlank, obj, readable } from '../../../../core/tools/readers'
import type { Page } from '../../../base/model_kit/pages'
import { isUrgent, taskOf } from '../../tasks/shared/task'
import type { Task } from '../../tasks/shared/task'
import { categoryOf, countOfTitle } from './alert_class'
import type { AlertClass } from './alert_class'

type TaskField =
  | 'id'
  | 'title'
  | 'detail'
  | 'module'
  | 'companyId'
  | 'companyName'
  | 'statusLabel'
  | 'updatedAt'
  | 'detailUrl'
  | 'ownerName'

export interface AlertItem extends Pick<Task, TaskField> {
  readonly urgent: boolean
  readonly kind: AlertClass
  /** The number of customers or products at the end of the title; 1 if it has no number. */
  readonly members: number
}

export interface AlertPage extends Page {
  readonly items: readonly AlertItem[]
  readonly next: string | null
}

function itemOf(raw: unknown): AlertItem | null {
  const task = taskOf(raw)
  const title = task?.title.trim()
  if (!task || !title) return null
  const { id, detail, companyId, detailUrl, ownerName } = task
  const module = task.module.trim()
  return Object.freeze({
    id,
    title,
    detail,
    module,
    companyId,
    companyName: task.companyName.trim() || '未登记的公司',
    statusLabel: task.statusLabel.trim() || task.status,
    urgent: isUrgent(task),
    updatedAt: task.updatedAt || task.createdAt,
    detailUrl,
    ownerName,
    kind: categoryOf(title, module),
    members: countOfTitle(title) ?? 1,
  })
}

/** Whether a task is a reminder from business data, and no AI task (AI 执行单). */
const isReminder = (raw: unknown) => {
  const task = obj(raw)
  return task?.source === 'biz' && task.ai_exec !== true
}

export function alertPageOf(data: unknown): AlertPage | null {
  const page = obj(data)
  if (!Array.isArray(page?.items)) return null
  // Filter first: `readable` returns null only if every entry is malformed.
  const items = readable(page.items.filter(isReminder), itemOf)
  return items && { items, next: nonBlank(page.next_cursor)?.trim() ?? null }
}
