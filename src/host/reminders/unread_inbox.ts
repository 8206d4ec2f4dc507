import { num, obj, readable } from '../../core/tools/readers'
import { readMessage } from '../../core/unread_reminder'
import type { UnreadReminder } from '../../core/unread_reminder'
import type { ApiResult } from '../../shared/records'
import type { Request } from '../service/api_client'

/** Page size: how many unread messages one request returns, newest first. */
const INBOX_LIMIT = 50

export interface UnreadPage {
  readonly items: readonly UnreadReminder[]
  /** Total number of unread messages; null if the response doesn't contain it. */
  readonly unread_count: number | null
  /** The page has all unread messages from this id up. */
  readonly since: number
}

function readPage(data: unknown): UnreadPage | null {
  const { items: listed, unread_count } = obj(data) ?? {}
  const items = readable(listed, readMessage)
  if (items === null) return null
  const isComplete = Array.isArray(listed) && listed.length < INBOX_LIMIT
  return Object.freeze({
    items,
    unread_count: num(unread_count),
    since: isComplete ? 0 : Math.min(...items.map(({ id }) => id)),
  })
}

/** Whether the page proves that a message has been read. False for ids below `since`. */
export const isRead = ({ items, since }: UnreadPage, id: number) =>
  id >= since && !items.some((item) => item.id === id && item.unread)

/**
 * Loads the newest unread messages, or those with an id below `beforeId`. `data` is null if the
 * request failed or the response is malformed.
 */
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
