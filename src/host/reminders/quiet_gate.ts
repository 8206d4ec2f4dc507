import { focusAllows } from '../../core/focus'
import type { FocusPrefs } from '../../core/focus'
import { withinSpeakHours } from '../../core/local_behavior'
import type { LocalBehavior } from '../../core/local_behavior'
import { isPersonalPlan, isUrgent, wantsPopup, wantsVoice } from '../../core/unread_reminder'
import type { UnreadReminder } from '../../core/unread_reminder'

const ROUND_MS = 30_000
const VOICE_GAP_MS = 60_000
const FLOOD_WINDOW_MS = 5 * 60_000
const FLOOD_MAX = 3
const DEDUPE_MS = 10 * 60_000

type Messages = readonly UnreadReminder[]

/**
 * The sound for a batch of reminders. `items` and `summary` are handled alike: the voice queue reads
 * out a summary if there are several reminders.
 */
export type GateVoice =
  | { readonly kind: 'none' }
  | { readonly kind: 'beep' }
  | { readonly kind: 'items' | 'summary'; readonly items: Messages }

export interface GateResult {
  readonly popup: Messages
  /** Set if many reminders arrived within minutes: ordinary ones are then counted, not listed. */
  readonly summaryOnly: boolean
  readonly voice: GateVoice
}

const NONE: GateVoice = Object.freeze({ kind: 'none' })
const BEEP: GateVoice = Object.freeze({ kind: 'beep' })
const EMPTY: GateResult = Object.freeze({ popup: [], summaryOnly: false, voice: NONE })

export interface QuietGateDeps {
  readonly focus: () => FocusPrefs
  readonly local: () => LocalBehavior
}

/** Ordinary reminders with the same source and title are duplicates, even with different ids. */
const keyOf = (message: UnreadReminder) =>
  isPersonalPlan(message) ? `id:${message.id}` : `${message.source}\0${message.title}`

const blank = () => ({
  /** Elapsed time: milliseconds since the first batch, on a clock that is never set back. */
  passed: 0,
  /** The system time of the last batch; null before the first. */
  clock: null as number | null,
  /** The current round of 30 seconds, which limits how often reminders are read aloud. */
  round: { start: -Infinity, voiced: false, voicedHigh: false },
  /** The elapsed time at which reminders were last read aloud. */
  lastVoiceAt: -Infinity,
  /** The elapsed times at which the ordinary reminders of the last five minutes arrived. */
  mediumTimes: [] as readonly number[],
  /** Whether the current flood of reminders has been announced. */
  floodVoiced: false,
  /** The elapsed time at which a reminder was last accepted, by `keyOf`, to find duplicates. */
  seen: new Map<string, number>(),
})

/**
 * Filters new reminders by focus mode and speaking hours, drops duplicates, and limits how often
 * reminders are read aloud.
 */
export function createQuietGate({ focus, local }: QuietGateDeps) {
  let memory = blank()

  /** Elapsed time that doesn't run backwards when the system clock is set back. */
  function elapsedAt(now: number) {
    memory.passed += Math.max(0, now - (memory.clock ?? now))
    memory.clock = now
    return memory.passed
  }

  function dedupe(messages: Messages, at: number): Messages {
    for (const [key, time] of memory.seen) {
      if (at - time >= DEDUPE_MS) memory.seen.delete(key)
    }
    return messages.filter((message) => {
      const key = keyOf(message)
      const fresh = isUrgent(message) || !memory.seen.has(key)
      if (fresh) memory.seen.set(key, at)
      return fresh
    })
  }

  function isFlood(medium: Messages, at: number) {
    const lately = memory.mediumTimes.filter((time) => at - time < FLOOD_WINDOW_MS)
    memory.mediumTimes = [...lately, ...medium.map(() => at)]
    const flood = memory.mediumTimes.length > FLOOD_MAX
    // Without earlier reminders in the last five minutes this is a new flood, announced again.
    if (!flood || lately.length === 0) memory.floodVoiced = false
    return flood
  }

  function roundAt(at: number) {
    if (at - memory.round.start >= ROUND_MS) {
      memory.round = { start: at, voiced: false, voicedHigh: false }
    }
    return memory.round
  }

  /**
   * Chooses the sound for a batch. In 30 seconds one batch is spoken, and one more if it has urgent
   * or personal reminders and the first had none. Within a minute of the last speech, ordinary
   * reminders beep at most.
   */
  function planVoice(
    important: Messages,
    medium: Messages,
    popup: Messages,
    flood: boolean,
    at: number,
  ) {
    const round = roundAt(at)
    const spokenImportant = important.filter(wantsVoice)
    const ordinary = flood && memory.floodVoiced ? [] : medium.filter(wantsVoice)
    const items = [...spokenImportant, ...ordinary]
    const hasImportant = spokenImportant.length > 0

    if (items.length === 0) {
      const popupOnly = popup.length > 0 && !popup.some(wantsVoice)
      return popupOnly && !round.voiced ? { kind: 'items' as const, items: popup } : NONE
    }
    if (round.voiced && !(hasImportant && !round.voicedHigh)) return NONE
    if (!hasImportant && at - memory.lastVoiceAt < VOICE_GAP_MS)
      return popup.length > 0 ? BEEP : NONE

    memory.lastVoiceAt = at
    round.voiced = true
    round.voicedHigh ||= hasImportant
    const floodSpeaks = flood && ordinary.length > 0
    memory.floodVoiced ||= floodSpeaks
    const kind = items.length === 1 && !floodSpeaks ? ('items' as const) : ('summary' as const)
    return { kind, items }
  }

  return Object.freeze({
    /** Outside the speaking hours all reminders are rejected, and not remembered as duplicates. */
    admit(messages: Messages, now: number): GateResult {
      if (!withinSpeakHours(local(), now)) return EMPTY
      const prefs = focus()
      const allowed = messages.filter(
        (message) =>
          (isUrgent(message) || wantsPopup(message) || wantsVoice(message)) &&
          focusAllows(prefs, now, isUrgent(message)),
      )
      const at = elapsedAt(now)
      const distinct = dedupe(allowed, at)
      const high = distinct.filter(isUrgent)
      const others = distinct.filter((message) => !isUrgent(message))
      const medium = others.filter((message) => !isPersonalPlan(message))
      const flood = isFlood(medium, at)
      const popup = distinct.filter(wantsPopup)
      const important = [...high, ...others.filter(isPersonalPlan)]
      return Object.freeze({
        popup,
        summaryOnly: flood && medium.some(wantsPopup),
        voice: distinct.length === 0 ? NONE : planVoice(important, medium, popup, flood, at),
      })
    },
    reset() {
      memory = blank()
    },
  })
}
