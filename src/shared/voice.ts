/** The records for reading reminders aloud: the host loads the audio, the main window plays it. */
import { isObj, isOneOf } from '../core/tools/readers'

/** Audio is always MP3. */
export type VoiceSound =
  { readonly kind: 'voice'; readonly bytes: Uint8Array } | { readonly kind: 'beep' }

/** A sound that the host sends to the main window, which plays it. */
export interface VoicePlay {
  readonly seq: number
  readonly sound: VoiceSound
  /** 0 to 100. */
  readonly volume: number
}

const OUTCOMES = ['ended', 'failed', 'stopped'] as const
export type PlayOutcome = (typeof OUTCOMES)[number]

export const isPlayOutcome = isOneOf(OUTCOMES)

/**
 * The reply to a request to hear a message or a voice sample: the audio, or a beep and the reason
 * for it.
 */
export type VoiceDecision =
  | { readonly action: 'play'; readonly bytes: Uint8Array }
  | { readonly action: 'beep'; readonly reason: string }

export interface PopupVoicePrefs {
  /** If false, new reminders only beep. */
  readonly enabled: boolean
  /** 0 to 100. */
  readonly volume: number
}

export interface PopupVoiceState extends PopupVoicePrefs {
  /** An unread notice that explains why reminders weren't read aloud, or null. */
  readonly notice: string | null
}

const isVolume = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) <= 100

export function parseVoicePrefs(value: unknown): PopupVoicePrefs | null {
  if (!isObj(value) || typeof value.enabled !== 'boolean' || !isVolume(value.volume)) return null
  return Object.freeze({ enabled: value.enabled, volume: value.volume })
}
