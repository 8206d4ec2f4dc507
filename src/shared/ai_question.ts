/** A question to the assistant, as a page sends it, and what the page gets back at once. */
import { AI_V2_TIER_OPTIONS } from '../core/ai_events'
import type { AiV2Tier } from '../core/ai_events'
import { V2_EXPERTS } from '../core/ai_experts'
import type { V2ExpertKey } from '../core/ai_experts'
import { OBJECT_TYPES } from '../core/links'
import type { ObjectType } from '../core/links'
import { isoDate } from '../core/tools/days'
import { allEntries, idOf } from '../core/tools/readers'
import {
  among,
  matching,
  required,
  optional,
  nullable,
  strictRecord,
  maxLength,
} from '../core/tools/strict_record'

/** What the question is about; at least one of them is set. */
export interface AiAskContext {
  readonly company: string | null
  readonly object: string | null
  readonly date: string | null
  readonly objectType: ObjectType | null
  readonly objectKey: string | null
  readonly evidenceId: string | null
}

export interface AiV2AskInput {
  /** Made by the page, which knows the answer's events by it. */
  readonly requestId: string
  readonly conversationId: number | null
  readonly text: string
  readonly tier: AiV2Tier
  /** Codes of the analysis site. */
  readonly companies: readonly string[] | null
  readonly expert: V2ExpertKey | null
  readonly context: AiAskContext | null
  readonly taskId: number | null
  readonly evidence: string | null
}

/** Ok once the answer has begun; the answer itself comes as events. */
export interface AiAskReply {
  readonly ok: boolean
  readonly status: number
  readonly error: string | null
  /** What the service sent with its refusal. */
  readonly data: unknown
}

const MOST_COMPANIES = 10

export const tierOf = among(AI_V2_TIER_OPTIONS.map(({ tier }) => tier))
export const requestIdOf = matching(/^[A-Za-z0-9-]{8,64}$/)
export const companyOf = matching(/^[a-z0-9_]{1,32}$/)

const fieldsOfContext = strictRecord<AiAskContext>({
  company: optional(companyOf),
  object: optional(maxLength(200)),
  date: optional(isoDate),
  objectType: optional(among(OBJECT_TYPES)),
  objectKey: optional(maxLength(200)),
  evidenceId: optional(maxLength(80)),
})

function contextOf(raw: unknown): AiAskContext | null {
  const context = fieldsOfContext(raw)
  return context && Object.values(context).some((value) => value !== null) ? context : null
}

function companiesOf(raw: unknown): readonly string[] | null {
  const companies = allEntries(raw, companyOf)
  return companies && companies.length <= MOST_COMPANIES ? companies : null
}

/** The question when all of it is sound, else null: nothing of it is guessed. */
export const parseAiV2AskInput = strictRecord<AiV2AskInput>({
  requestId: required(requestIdOf),
  conversationId: nullable(idOf),
  text: required(maxLength(20_000)),
  tier: required(tierOf),
  companies: nullable(companiesOf),
  expert: optional(among(V2_EXPERTS.map(({ key }) => key))),
  context: optional(contextOf),
  taskId: optional(idOf),
  evidence: optional((value) => maxLength(1000)(value)?.trim() ?? null),
})
