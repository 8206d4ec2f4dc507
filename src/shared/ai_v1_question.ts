/** A question to version 1 of the assistant, which the service still supports. */
import type { AiV2Tier } from '../core/ai_events'
import { allEntries, idOf } from '../core/tools/readers'
import { among, matching, required, nullable, strictRecord } from '../core/tools/strict_record'
import { companyOf, requestIdOf, tierOf } from './ai_question'

/**
 * The window type in `AiAskInput` and the check in the parser both come from this list, so a span
 * added here is accepted by both.
 */
const SPANS = ['7d', '14d', '30d', 'last_month'] as const
interface Days {
  readonly from: string
  readonly to: string
}

export interface AiAskInput {
  readonly requestId: string
  readonly conversationId: number | null
  /** May be empty or null if a template is chosen (`templateId`). */
  readonly content: string | null
  readonly templateId: number | null
  readonly shopCode: string | null
  readonly blocks: readonly string[] | null
  readonly window: (typeof SPANS)[number] | Days | null
  readonly mode: 'results' | 'combine'
  readonly modelTier: AiV2Tier
  readonly model: string | null
  readonly company: string | null
  readonly todoId: number | null
}

const MOST_BLOCKS = 16

const dayOf = matching(/^\d{4}-\d{2}-\d{2}$/)
const daysOf = strictRecord<Days>({ from: required(dayOf), to: required(dayOf) })

/**
 * Gives the whole list or null, never a shortened one: 16 valid names come back, 17 give null.
 */
function blocksOf(raw: unknown): readonly string[] | null {
  const blocks = allEntries(raw, matching(/^[a-z_]{1,32}$/))
  return blocks && blocks.length <= MOST_BLOCKS ? blocks : null
}

/**
 * `[^]` also matches line breaks, so `content` may span lines, while `.` keeps `shopCode` to one
 * line. For `window`, a named span is tried first: '7d' stops there, whereas { from: '2024-01-01',
 * to: '2024-01-07' } matches no span and falls through `??` to `daysOf`.
 */
export const parseAiAskInput = strictRecord<AiAskInput>({
  requestId: required(requestIdOf),
  conversationId: nullable(idOf),
  content: nullable(matching(/^[^]{0,20000}$/)),
  templateId: nullable(idOf),
  shopCode: nullable(matching(/^.{1,48}$/)),
  blocks: nullable(blocksOf),
  window: nullable((value) => among(SPANS)(value) ?? daysOf(value)),
  mode: required(among(['results', 'combine'])),
  modelTier: required(tierOf),
  model: nullable(matching(/^[^\s\p{Cc}]{1,128}$/u)),
  company: nullable(companyOf),
  todoId: nullable(idOf),
})
