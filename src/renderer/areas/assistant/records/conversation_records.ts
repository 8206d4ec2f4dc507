/** Reads conversations and schedules from the service's responses. */
import { int, validEntries, obj, str } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

/**
 * The rows of a response that is a list or has one as `items`; invalid rows are skipped. Null for
 * anything else: a broken response must not look like an empty list.
 */
function rowsOf<T>(data: unknown, read: (row: unknown) => T | null): T[] | null {
  const rows = obj(data)?.items ?? data
  return Array.isArray(rows) ? validEntries(rows, read) : null
}

const summaryOf = shape({ id: int, title: str }, { updatedAt: text })
export type ConversationSummary = Accepted<typeof summaryOf>

/**
 * One page of conversations, newest first. `next` is for `nextPageQuery`; null if no further page
 * can be requested.
 */
export function conversationPageOf(data: unknown) {
  const items = rowsOf(data, summaryOf)
  if (items === null) return null
  const last = items.at(-1)
  const hasMore = obj(data)?.has_more === true && last !== undefined && last.updatedAt !== ''
  return { items, next: hasMore ? `${last.id} ${last.updatedAt}` : null }
}
export type ConversationPage = NonNullable<ReturnType<typeof conversationPageOf>>

/** The query for the next page. `next` comes from the page before it; null for the first page. */
export function nextPageQuery(next: string | null) {
  if (next === null) return {}
  const [id, ...updatedAt] = next.split(' ')
  return { before_updated_at: updatedAt.join(' '), before_id: id }
}

const scheduleOf = shape(
  { id: int, question: str, time: str },
  { freq: (value) => (value === 'weekly' ? 'weekly' : 'daily'), weekday: int },
)
export type AiSchedule = Accepted<typeof scheduleOf>

export const schedulesOf = (data: unknown) => rowsOf(data, scheduleOf)
