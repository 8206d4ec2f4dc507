import { toneOf } from './priority_tone'
import type { PriorityTone } from './priority_tone'
import { nonBlank, isObj, str, wholeNumber } from './tools/readers'
import type { Rec } from './tools/readers'

/** The fields of an inbox message that reminders need. Missing and malformed ones get defaults. */
export interface UnreadReminder {
  readonly id: number
  /** True if the service sent `read_at: null`. A message without `read_at` counts as read. */
  readonly unread: boolean
  readonly source: string
  readonly category: string
  readonly level: string
  readonly priority: PriorityTone
  readonly title: string
  readonly body: string
  /** Whether the body may be read aloud and shown in the popup. */
  readonly read_aloud: boolean
  readonly muted: boolean
  /** Whether the message may pop up. True unless the service sent `false`. */
  readonly popup: boolean
  /** Whether the message may be announced by voice. True unless the service sent `false`. */
  readonly voice_auto: boolean
}

/** Parses an inbox message; null without a valid id. */
export function readMessage(raw: unknown): UnreadReminder | null {
  const id = isObj(raw) ? wholeNumber(raw.id) : null
  if (!isObj(raw) || id === null) return null
  return Object.freeze({
    id,
    unread: raw.read_at === null,
    source: str(raw.source) ?? '',
    category: str(raw.category) ?? '',
    level: str(raw.level) ?? '',
    priority: toneOf(raw.priority),
    title: nonBlank(raw.title) ?? '',
    body: nonBlank(raw.body) ?? '',
    read_aloud: raw.read_aloud === true,
    muted: raw.muted === true,
    popup: raw.popup !== false,
    voice_auto: raw.voice_auto !== false,
  })
}

const isMuted = (message: UnreadReminder) => message.muted
export const wantsPopup = (message: UnreadReminder) => !isMuted(message) && message.popup
export const wantsVoice = (message: UnreadReminder) => !isMuted(message) && message.voice_auto

export const pickAlert = (messages: readonly UnreadReminder[]) =>
  messages.filter((message) => wantsPopup(message) || wantsVoice(message))

type Levelled = Pick<UnreadReminder, 'id' | 'level'>

export const isUrgent = ({ level }: Rec | Pick<UnreadReminder, 'level'>) => level === 'urgent'

const PERSONAL_PLAN_CATEGORIES = ['task_due', 'task_assigned', 'task_overdue', 'escalation']

/**
 * Whether the reminder is about the person's own plan. Such a reminder is never dropped as a
 * duplicate of another one, nor left out of the popup when many reminders arrive at once.
 */
export const isPersonalPlan = ({ source, category }: UnreadReminder) =>
  source === 'plan' && PERSONAL_PLAN_CATEGORIES.includes(category)

/** From this many reminders on, the popup and the voice announce their number in one sentence. */
export const SUMMARY_MIN = 2

/** The id of the most important reminder: the newest urgent one, else the newest. */
export function pickFocus(messages: readonly Levelled[]): number | null {
  const urgent = messages.filter(isUrgent)
  const ids = (urgent.length > 0 ? urgent : messages).map(({ id }) => id)
  return ids.length > 0 ? Math.max(...ids) : null
}
