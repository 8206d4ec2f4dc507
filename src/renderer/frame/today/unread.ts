/** Fetches the unread reminders of a few sources; others lie between them in the inbox. */
import { obj, str } from '../../../core/tools/readers'
import type { Api } from '../../base/requests/api'
import { createPicker } from './reminders'
import type { Reminder } from './reminders'

const PAGE = 50
const MAX_PAGES = 10

export const INCOMPLETE = '返回的数据不完整'

/** Answers the reminders, or why they can't be had. */
export async function fetchUnread(api: Pick<Api, 'get'>): Promise<readonly Reminder[] | string> {
  const picker = createPicker()
  let cursor: string | null = null
  for (let page = 0; page < MAX_PAGES; page += 1) {
    const params = { status: 'unread', limit: PAGE, ...(cursor !== null && { cursor }) }
    const { ok, data, error } = await api.get('/api/hub/inbox', params)
    const { items, next_cursor } = obj(data) ?? {}
    if (!ok) return error ?? ''
    if (!Array.isArray(items)) return INCOMPLETE
    cursor = str(next_cursor)
    if (!picker.take(items) || cursor === null || items.length < PAGE) break
  }
  return picker.picked()
}
