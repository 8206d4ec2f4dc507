import { num, obj, readable } from '../../core/tools/readers'
import { readMessage } from '../../core/unread_reminder'
import type { UnreadReminder } from '../../core/unread_reminder'
import type { ApiResult } from '../../shared/records'
import type { Request } from '../service/api_client'

/** The newest unread messages that are looked at; older ones wait in the message centre. */
const INBOX_LIMIT = 50

export interface UnreadPage {
  readonly items: readonly UnreadReminder[]
  /** All unread messages of the person, or null when the service told no number. */
  readonly unread_count: number | null
  /** The page holds every unread message from this id on. */
  readonly since: number
}

function readPage(data: unknown): UnreadPage | null {
  const { items: listed, unread_count } = obj(data) ?? {}
  const items = readable(listed, readMessage)
  if (items === null) return null
  const isWhole = Array.isArray(listed) && listed.length < INBOX_LIMIT
  return Object.freeze({
    items,
    unread_count: num(unread_count),
    since: isWhole ? 0 : Math.min(...items.map(({ id }) => id)),
  })
}

/** Whether the page shows that somebody has read a message; of older ones it tells nothing. */
export const isRead = ({ items, since }: UnreadPage, id: number) =>
  id >= since && !items.some((item) => item.id === id && item.unread)

/** The newest unread messages, or those below an id. `data` is null when it is no inbox. */
export const createFetchUnread =
  (request: Request) =>
  async (beforeId?: number): Promise<ApiResult<UnreadPage>> => {
    const response = await request({
      method: 'GET',
      path: '/api/hub/inbox',
      params: { unread_only: 'true', before_id: beforeId, limit: String(INBOX_LIMIT) },
    })
    return { ...response, data: response.ok ? readPage(response.data) : null }
  }

export type FetchUnread = ReturnType<typeof createFetchUnread>
