/** What the service keeps of a person's conversations. */
import { int, kept, obj, str } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

/** The rows of an answer that is a list, or holds one; what can't be read is left out. */
const rowsOf = <T>(answer: unknown, read: (row: unknown) => T | null) =>
  kept(obj(answer)?.items ?? answer, read)

const summaryOf = shape({ id: int, title: str }, { updatedAt: text })
export type ConversationSummary = Accepted<typeof summaryOf>

/** The last row that is loaded; older ones stand behind it. */
export interface ConversationCursor {
  readonly updatedAt: string
  readonly id: number
}

export const conversationPageOf = (answer: unknown) => ({
  items: rowsOf(answer, summaryOf),
  hasMore: obj(answer)?.has_more === true,
})

const scheduleOf = shape(
  { id: int, question: str, time: str },
  { freq: (value) => (value === 'weekly' ? 'weekly' : 'daily'), weekday: int },
)
export type AiSchedule = Accepted<typeof scheduleOf>

export const schedulesOf = (answer: unknown) => rowsOf(answer, scheduleOf)
