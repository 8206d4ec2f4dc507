/** The events of the assistant's answer streams, and the model tiers (档) to choose from. */
import { isObj, isOneOf } from './tools/readers'

const AI_V2_EVENT_NAMES = Object.freeze([
  'estimate',
  'step',
  'skill',
  'delta',
  'block',
  'followups',
  'ask_user',
  'background',
  'gap',
  'done',
  'error',
] as const)
export type AiV2EventName = (typeof AI_V2_EVENT_NAMES)[number]

export const isAiV2EventName = isOneOf(AI_V2_EVENT_NAMES)

/** Events of version 1 of the assistant. */
const AI_EVENT_NAMES = Object.freeze([
  'meta',
  'scope',
  'verify',
  'delta',
  'reset',
  'citations',
  'done',
  'error',
] as const)
export const isAiEventName = isOneOf(AI_EVENT_NAMES)

/** One event of an answer stream, as windows receive it. */
export interface AnswerEvent<Name> {
  readonly requestId: string
  readonly event: Name
  readonly data: unknown
}
export type AiV2Event = AnswerEvent<AiV2EventName>
export type AiEvent = AnswerEvent<(typeof AI_EVENT_NAMES)[number]>

/** Checks the request id and the event's name. `data` is validated where it is used. */
const reader =
  <Name>(isName: (value: unknown) => value is Name) =>
  (value: unknown): AnswerEvent<Name> | null =>
    isObj(value) && typeof value.requestId === 'string' && isName(value.event)
      ? (value as unknown as AnswerEvent<Name>)
      : null

export const parseAiV2Event = reader(isAiV2EventName)
/** Not used by any page yet. */
export const parseAiEvent = reader(isAiEventName)

export const AI_V2_TIER_OPTIONS = Object.freeze([
  Object.freeze({ tier: 'eco', label: '经济档 · 默认，省钱' }),
  Object.freeze({ tier: 'pro', label: '顶尖档 · 想得更细，花费高' }),
] as const)
export type AiV2Tier = (typeof AI_V2_TIER_OPTIONS)[number]['tier']
export const AI_V2_DEFAULT_TIER: AiV2Tier = 'eco'

export const isAiV2Tier = isOneOf(AI_V2_TIER_OPTIONS.map(({ tier }) => tier))
