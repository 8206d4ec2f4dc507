/** Focus mode: for a chosen time only urgent reminders are shown, or none at all. */
import { shanghaiClock, shanghaiMidnightAfter } from './tools/clocks'
import { isObj, num, isOneOf } from './tools/readers'

const MINUTE_MS = 60_000
const EXTEND_MINUTES = 30

/**
 * Every key except `today` is a number of minutes, which `applyFocusAct` converts with `Number`. A
 * new key that isn't numeric needs its own branch there, or the end becomes NaN.
 */
export const FOCUS_CHOICES = Object.freeze([
  { key: '30', label: '30 分钟' },
  { key: '60', label: '1 小时' },
  { key: '120', label: '2 小时' },
  { key: 'today', label: '今天内' },
] as const)
export type FocusChoice = (typeof FOCUS_CHOICES)[number]['key']

const isFocusChoice = isOneOf(FOCUS_CHOICES.map(({ key }) => key))

export interface FocusPrefs {
  /** End of the focus period in milliseconds since 1970; null or past while focus mode is off. */
  readonly until: number | null
  /** Lets urgent reminders pop up and speak during focus. */
  readonly urgentPierce: boolean
  /** Reads a summary of the unread reminders aloud after focus has ended. */
  readonly summaryAfterFocus: boolean
}

export const DEFAULT_FOCUS: FocusPrefs = Object.freeze({
  until: null,
  urgentPierce: true,
  summaryAfterFocus: false,
})

/**
 * One invalid field rejects the whole record; nothing is filled in from `DEFAULT_FOCUS`. Only
 * `summaryAfterFocus` may be missing and then counts as false. An `until` in the past is accepted,
 * since it simply means that focus is off.
 */
export function parseFocus(value: unknown): FocusPrefs | null {
  if (!isObj(value)) return null
  const { until, urgentPierce, summaryAfterFocus = false } = value
  // Null has to be let through first, because `num` also answers null for a value it refuses, and
  // "off" would look the same as "broken".
  if (until !== null && num(until) === null) return null
  if (typeof urgentPierce !== 'boolean' || typeof summaryAfterFocus !== 'boolean') return null
  return Object.freeze({ until: num(until), urgentPierce, summaryAfterFocus })
}

export type FocusAct =
  | { readonly action: 'start'; readonly choice: FocusChoice }
  | { readonly action: 'stop' }
  | { readonly action: 'extend'; readonly minutes: typeof EXTEND_MINUTES }
  | { readonly action: 'summary' | 'pierce'; readonly on: boolean }

/**
 * Returns a new object with just the fields of the matched action, so extra properties of the
 * input are dropped.
 */
export function parseFocusAct(value: unknown): FocusAct | null {
  if (!isObj(value)) return null
  const { action, choice, minutes, on } = value
  if (action === 'start' && isFocusChoice(choice)) return { action, choice }
  if (action === 'stop') return { action }
  if (action === 'extend' && minutes === EXTEND_MINUTES) return { action, minutes }
  if ((action === 'summary' || action === 'pierce') && typeof on === 'boolean') {
    return { action, on }
  }
  return null
}

/**
 * Focus ends by this comparison alone, and a passed `until` stays in the settings. Ask this
 * function instead of testing `until` for null; the type guard then allows `until` to be used as a
 * number.
 */
export const isFocusActive = (
  prefs: FocusPrefs,
  now: number,
): prefs is FocusPrefs & { readonly until: number } => prefs.until !== null && now < prefs.until

export const focusAllows = (prefs: FocusPrefs, now: number, urgent: boolean) =>
  !isFocusActive(prefs, now) || (urgent && prefs.urgentPierce)

/**
 * Doesn't change `prefs`. Starting again replaces the old end: choosing `30` with two hours left
 * shortens focus to 30 minutes.
 */
export function applyFocusAct(prefs: FocusPrefs, act: FocusAct, now: number): FocusPrefs {
  switch (act.action) {
    case 'start':
      return {
        ...prefs,
        until:
          act.choice === 'today'
            ? shanghaiMidnightAfter(now)
            : now + Number(act.choice) * MINUTE_MS,
      }
    case 'stop':
      return { ...prefs, until: null }
    case 'extend':
      // With 10 minutes left the new end is 40 minutes away. An expired focus isn't revived, since
      // 30 minutes added to an old end could still lie in the past.
      return isFocusActive(prefs, now)
        ? { ...prefs, until: prefs.until + act.minutes * MINUTE_MS }
        : prefs
    case 'summary':
      return { ...prefs, summaryAfterFocus: act.on }
    case 'pierce':
      return { ...prefs, urgentPierce: act.on }
  }
}

/** The end in Shanghai time. Midnight is shown as 24:00 of the day that ends. */
function untilText(until: number): string {
  const clock = shanghaiClock(until)
  return clock === '00:00' ? '今天 24:00' : clock
}

export interface FocusState extends FocusPrefs {
  readonly active: boolean
  readonly untilText: string | null
  readonly status: string
}

export function focusStateOf(prefs: FocusPrefs, now: number): FocusState {
  if (!isFocusActive(prefs, now)) {
    // Overrides a passed `until` with null, so that readers of the state meet a single form of
    // "off".
    return { ...prefs, until: null, active: false, untilText: null, status: '专注模式未开启' }
  }
  const text = untilText(prefs.until)
  return { ...prefs, active: true, untilText: text, status: `专注模式中，到 ${text} 自动恢复` }
}
