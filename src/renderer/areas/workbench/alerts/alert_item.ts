/** Open reminders as the service's list of tasks has them. */
import { filled, num, obj, readable } from '../../../../core/tools/readers'
import { text, trimmed } from '../../../../core/tools/shapes'
import type { Page } from '../../../base/models/pages'
import { categoryOf, countOfTitle } from './alert_class'
import type { AlertClass } from './alert_class'

export interface AlertItem {
  readonly id: number
  readonly title: string
  readonly detail: string
  readonly module: string
  readonly companyId: string
  readonly companyName: string
  readonly statusLabel: string
  readonly urgent: boolean
  readonly updatedAt: string
  readonly detailUrl: string | null
  readonly ownerName: string
  readonly kind: AlertClass
  /** How many customers or products it stands for. */
  readonly members: number
}

export interface AlertPage extends Page {
  readonly items: readonly AlertItem[]
  readonly next: string | null
}

export function itemOf(raw: unknown): AlertItem | null {
  const task = obj(raw)
  const id = num(task?.id)
  const title = trimmed(task?.title)
  if (task === null || id === null || title === '') return null
  const module = trimmed(task.module)
  return Object.freeze({
    id,
    title,
    detail: text(task.detail),
    module,
    companyId: text(task.company_id),
    companyName: trimmed(task.company_name) || '未登记的公司',
    statusLabel: trimmed(task.status_label) || text(task.status),
    urgent: task.urgency === 'urgent',
    updatedAt: text(task.updated_at) || text(task.created_at),
    detailUrl: trimmed(task.detail_url) || null,
    ownerName: text(obj(task.owner)?.name),
    kind: categoryOf(title, module),
    members: countOfTitle(title) ?? 1,
  })
}

/** Out of the data, but no order that the AI wrote. */
const isReminder = (raw: unknown) => {
  const task = obj(raw)
  return task?.source === 'biz' && task.ai_exec !== true
}

export function alertPageOf(data: unknown): AlertPage | null {
  const page = obj(data)
  if (!Array.isArray(page?.items)) return null
  const items = readable(page.items.filter(isReminder), itemOf)
  return items && { items, next: filled(page.next_cursor)?.trim() ?? null }
}
