import { pickFocus, SUMMARY_MIN, wantsPopup, wantsVoice } from '../../core/unread_reminder'
import type { UnreadReminder } from '../../core/unread_reminder'
import type { PlayOutcome, PopupVoicePrefs, VoiceSound } from '../../shared/voice'
import type { ReasonKey } from './voice_audio'

const SEEN_MAX = 2000

/** An audio request to the service: one reminder read aloud, or a summary of several. */
export type VoiceJob =
  | { readonly kind: 'one'; readonly id: number; readonly clock: string; readonly detail: boolean }
  | { readonly kind: 'summary'; readonly id: number; readonly count: number }

export type VoiceFetchResult =
  | { readonly ok: true; readonly bytes: Uint8Array }
  /** `reason` is null if the user needn't be notified. */
  | { readonly ok: false; readonly reason: ReasonKey | null }

type Entry = {
  /** Whether the sound belongs to a reminder in the popup: closing the popup cancels the sound. */
  readonly inPopup: boolean
} & (
  | { readonly kind: 'beep' }
  | { readonly kind: 'speak'; readonly id: number; readonly clock: string }
  | { readonly kind: 'summary'; readonly id: number; readonly count: number }
)

export interface VoiceQueueDeps {
  readonly fetch: (job: VoiceJob) => Promise<VoiceFetchResult>
  readonly play: (seq: number, sound: VoiceSound, volume: number) => Promise<PlayOutcome>
  readonly stop: (seq: number) => void
  readonly prefs: () => PopupVoicePrefs
  readonly locked: () => boolean
  readonly onReason: (key: ReasonKey) => void
  readonly onRecover: () => void
  readonly warn: (text: string) => void
}

const BEEP: VoiceSound = Object.freeze({ kind: 'beep' })

/** The entry that is being fetched or played. */
interface Running {
  readonly seq: number
  readonly inPopup: boolean
  /** Whether the audio may contain details that a locked screen hides. */
  detail: boolean
  playing: boolean
}

/** Reads new reminders aloud, one sound after another. */
export function createPopupVoiceQueue(d: VoiceQueueDeps) {
  let pending: Entry[] = []
  let seen: readonly number[] = []
  let seq = 0
  /** The running entry. Setting it to null while the audio is loading cancels the entry. */
  let current: Running | null = null
  let pumping = false

  /** Makes one entry for the whole batch. Null if none of its reminders should make a sound. */
  function entryFor(
    items: readonly UnreadReminder[],
    clock: string,
    popupTotal: number,
  ): Entry | null {
    if (!d.prefs().enabled) return { kind: 'beep', inPopup: items.some(wantsPopup) }
    const silenced = items.some((item) => wantsPopup(item) && !wantsVoice(item))
    if (silenced) d.onReason('category_off')
    const spoken = items.filter(wantsVoice)
    const id = pickFocus(spoken)
    if (id === null) return silenced ? { kind: 'beep', inPopup: true } : null
    const inPopup = spoken.some(wantsPopup)
    const count = Math.max(popupTotal, spoken.length)
    return count < SUMMARY_MIN
      ? { kind: 'speak', id, clock, inPopup }
      : { kind: 'summary', id, count, inPopup }
  }

  /** Loads the sound of an entry. Null if the entry was cancelled while loading. */
  async function soundOf(entry: Entry, mine: Running): Promise<VoiceSound | null> {
    if (entry.kind === 'beep') return BEEP
    mine.detail = entry.kind === 'speak' && !d.locked()
    const result = await d.fetch(
      entry.kind === 'speak'
        ? { kind: 'one', id: entry.id, clock: entry.clock, detail: mine.detail }
        : { kind: 'summary', id: entry.id, count: entry.count },
    )
    if (current !== mine) return null
    if (result.ok) return { kind: 'voice', bytes: result.bytes }
    if (result.reason !== null) d.onReason(result.reason)
    return BEEP
  }

  async function run(entry: Entry) {
    const mine: Running = {
      seq: (seq += 1),
      inPopup: entry.inPopup,
      detail: false,
      playing: false,
    }
    current = mine
    const sound = await soundOf(entry, mine)
    if (sound === null) return
    mine.playing = true
    const outcome = await d.play(mine.seq, sound, d.prefs().volume)
    if (sound.kind === 'beep') return
    if (outcome === 'ended') d.onRecover()
    if (outcome === 'failed') d.onReason('play_failed')
  }

  async function pump() {
    if (pumping) return
    pumping = true
    for (let next = pending.shift(); next; next = pending.shift()) {
      await run(next).catch((error: unknown) => d.warn(`提醒朗读出错：${String(error)}`))
      current = null
    }
    pumping = false
  }

  function add(entry: Entry) {
    pending.push(entry)
    void pump()
  }

  function cancelCurrent() {
    const cancelled = current
    current = null
    if (cancelled?.playing) d.stop(cancelled.seq)
  }

  return Object.freeze({
    enqueue(items: readonly UnreadReminder[], clock: string, popupTotal: number) {
      const fresh = items.filter(({ id }) => !seen.includes(id))
      if (fresh.length === 0) return
      seen = [...seen, ...fresh.map(({ id }) => id)].slice(-SEEN_MAX)
      const entry = entryFor(fresh, clock, popupTotal)
      if (entry) add(entry)
    },
    enqueueBeep(inPopup: boolean) {
      add({ kind: 'beep', inPopup })
    },
    /** Cancels the sounds that belong to the popup. */
    dismiss() {
      pending = pending.filter((entry) => !entry.inPopup)
      if (current?.inPopup) cancelCurrent()
    },
    lockChanged(locked: boolean) {
      if (locked && current?.detail) cancelCurrent()
    },
    reset() {
      pending = []
      seen = []
      cancelCurrent()
    },
    pending: () => pending.length,
  })
}
