/** The requests of the today drawer. */
import { nonBlank, isObj, list, obj, readable } from '../../../core/tools/readers'
import { reminderOf } from '../../areas/messages/shared/reminder_sources'
import { overdueWindows } from '../../areas/plans/shared/overdue_windows'
import type { PlanApi } from '../../areas/plans/shared/plan_api'
import { planTaskOf } from '../../areas/plans/shared/plan_task'
import { loaded, readResponse } from '../../base/model_kit/load_result'
import type { LoadResult } from '../../base/model_kit/load_result'
import { readPages } from '../../base/model_kit/pages'
import type { Api } from '../../base/requests/api'
import { textByStatus } from '../../base/requests/status_text'
import type { PlanItem } from './items'
import { hasEnough } from './reminders'

export type Items = readonly PlanItem[]

const failureText = textByStatus({ unreadable: '返回的数据不完整' }, '数据服务暂时不可用', true)

const itemsOf = (data: unknown): Items | null => readable(obj(data)?.items, planTaskOf)

export const fetchDue = async (plan: Pick<PlanApi, 'today'>) =>
  readResponse(await plan.today(), itemsOf, failureText)

/**
 * Loads the overdue items of the last year, in several requests. If some requests fail, the items
 * from the others are shown with the reason.
 */
export async function fetchOverdue(
  plan: Pick<PlanApi, 'tasks'>,
  now: number,
): Promise<LoadResult<Items>> {
  const responses = await Promise.all(
    overdueWindows(now).map((days) => plan.tasks(days, 'pending')),
  )
  const pieces = responses.map((response) => readResponse(response, itemsOf, failureText))
  const items = pieces.flatMap(({ data }) => data ?? [])
  const failure = pieces.find(({ data }) => data === null)
  return failure && items.length === 0 ? failure : loaded(items, failure?.text)
}

const PAGE = 50
const MAX_PAGES = 10

function pageOf(data: unknown) {
  if (!isObj(data)) return null
  const items = readable(data.items, reminderOf)
  const isLast = list(data.items).length < PAGE
  return items && { items, next: isLast ? null : nonBlank(data.next_cursor) }
}

/** Loads up to ten pages of unread reminders, until each source has enough for the drawer. */
export const fetchUnread = (api: Pick<Api, 'get'>) =>
  readPages({
    ask: (cursor) => api.get('/api/hub/inbox', { status: 'unread', limit: PAGE, cursor }),
    read: pageOf,
    failureText,
    enough: ({ items }, pages) => pages === MAX_PAGES || hasEnough(items),
  })
