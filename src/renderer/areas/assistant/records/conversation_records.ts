/** What the service keeps of a person's conversations. */
import { int, validEntries, obj, str } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

/**
 * The rows of an answer that is a list, or holds one; those that can't be read are left out. Null for
 * anything else, which would look like an empty list.
 */
function rowsOf<T>(answer: unknown, read: (row: unknown) => T | null): T[] | null {
  const rows = obj(answer)?.items ?? answer
  return Array.isArray(rows) ? validEntries(rows, read) : null
}

const summaryOf = shape({ id: int, title: str }, { updatedAt: text })
export type ConversationSummary = Accepted<typeof summaryOf>

/** One page of them, newest first; `next` names its last row, behind which older ones stand. */
export function conversationPageOf(answer: unknown) {
  const items = rowsOf(answer, summaryOf)
  if (items === null) return null
  const last = items.at(-1)
  const hasMore = obj(answer)?.has_more === true && last !== undefined && last.updatedAt !== ''
  return { items, next: hasMore ? `${last.id} ${last.updatedAt}` : null }
}
export type ConversationPage = NonNullable<ReturnType<typeof conversationPageOf>>

/** How the rows behind a named one are asked for. */
export function rowsBehind(next: string | null) {
  if (next === null) return {}
  const [id, ...updatedAt] = next.split(' ')
  return { before_updated_at: updatedAt.join(' '), before_id: id }
}

const scheduleOf = shape(
  { id: int, question: str, time: str },
  { freq: (value) => (value === 'weekly' ? 'weekly' : 'daily'), weekday: int },
)
export type AiSchedule = Accepted<typeof scheduleOf>

export const schedulesOf = (answer: unknown) => rowsOf(answer, scheduleOf)
