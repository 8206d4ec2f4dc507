/** The records of spoken reminders: the host fetches a sound, the main window plays it. */
import { isObj, isOneOf } from '../core/tools/readers'

/** Audio is always MP3. */
export type VoiceSound =
  { readonly kind: 'voice'; readonly bytes: Uint8Array } | { readonly kind: 'beep' }

/** One sound of the host's queue, on its way to the main window. */
export interface VoicePlay {
  readonly seq: number
  readonly sound: VoiceSound
  /** 0 to 100. */
  readonly volume: number
}

const OUTCOMES = ['ended', 'failed', 'stopped'] as const
export type PlayOutcome = (typeof OUTCOMES)[number]

export const isPlayOutcome = isOneOf(OUTCOMES)

/** The answer to a wish to hear something: a sound, or the reason why there is none. */
export type VoiceDecision =
  | { readonly action: 'play'; readonly bytes: Uint8Array }
  | { readonly action: 'beep'; readonly reason: string }

export interface PopupVoicePrefs {
  /** When off, new reminders only beep. */
  readonly enabled: boolean
  /** 0 to 100. */
  readonly volume: number
}

export interface PopupVoiceState extends PopupVoicePrefs {
  /** Why a reminder could not be read aloud, until somebody has seen it. */
  readonly notice: string | null
}

const isVolume = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) <= 100

export function parseVoicePrefs(value: unknown): PopupVoicePrefs | null {
  if (!isObj(value) || typeof value.enabled !== 'boolean' || !isVolume(value.volume)) return null
  return Object.freeze({ enabled: value.enabled, volume: value.volume })
}
