/**
 * Settings for this computer only: close to tray, and the speaking hours, outside which new
 * reminders neither pop up nor speak.
 */
import { isClock, localClock, minutesOf } from './tools/clocks'
import { isObj } from './tools/readers'

export interface LocalBehavior {
  readonly closeToTray: boolean
  readonly speakHoursEnabled: boolean
  /** "HH:MM" by the computer's own clock. */
  readonly speakStart: string
  /** Exclusive, and later than `speakStart`: the hours can't run past midnight. */
  readonly speakEnd: string
}

export const DEFAULT_LOCAL_BEHAVIOR: LocalBehavior = Object.freeze({
  closeToTray: true,
  speakHoursEnabled: false,
  speakStart: '08:00',
  speakEnd: '19:00',
})

export function parseLocalBehavior(value: unknown): LocalBehavior | null {
  if (!isObj(value)) return null
  const { closeToTray, speakHoursEnabled, speakStart, speakEnd } = value
  if (typeof closeToTray !== 'boolean' || typeof speakHoursEnabled !== 'boolean') return null
  if (!isClock(speakStart) || !isClock(speakEnd)) return null
  if (minutesOf(speakStart) >= minutesOf(speakEnd)) return null
  return Object.freeze({ closeToTray, speakHoursEnabled, speakStart, speakEnd })
}

/** Merges a partial change into the current settings; null if any field is invalid. */
export function parseLocalInput(input: unknown, current: LocalBehavior): LocalBehavior | null {
  return isObj(input) ? parseLocalBehavior({ ...current, ...input }) : null
}

export function withinSpeakHours(behavior: LocalBehavior, now: number): boolean {
  if (!behavior.speakHoursEnabled) return true
  const minute = minutesOf(localClock(now))
  return minutesOf(behavior.speakStart) <= minute && minute < minutesOf(behavior.speakEnd)
}

export function localStatusText(behavior: LocalBehavior, now: number): string {
  if (!behavior.speakHoursEnabled) return '全天播报'
  const hours = `只在 ${behavior.speakStart}–${behavior.speakEnd} 播报`
  return withinSpeakHours(behavior, now) ? hours : `${hours}，现在静默入库`
}
