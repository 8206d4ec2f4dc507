/** What a person keeps on this computer, as the preferences screen and the tray see it. */
import type { LocalBehavior } from '../core/local_behavior'

export const FOCUS_CHOICES = Object.freeze([
  { key: '30', label: '30 分钟' },
  { key: '60', label: '1 小时' },
  { key: '120', label: '2 小时' },
  { key: 'today', label: '今天内' },
] as const)
export type FocusChoice = (typeof FOCUS_CHOICES)[number]['key']

export const isFocusChoice = (value: unknown): value is FocusChoice =>
  FOCUS_CHOICES.some(({ key }) => key === value)

export interface FocusPrefs {
  /** When focus ends, in milliseconds since 1970; null without focus. */
  readonly until: number | null
  /** Urgent reminders still pop up and speak. */
  readonly urgentPierce: boolean
  /** What stayed unread is summed up aloud after the end. */
  readonly summaryAfterFocus: boolean
}

export interface FocusState extends FocusPrefs {
  readonly active: boolean
  readonly untilText: string | null
  readonly status: string
}

export type FocusAct =
  | { readonly action: 'start'; readonly choice: FocusChoice }
  | { readonly action: 'stop' }
  | { readonly action: 'extend'; readonly minutes: 30 }
  | { readonly action: 'summary' | 'pierce'; readonly on: boolean }

export interface LocalState extends LocalBehavior {
  readonly status: string
}

export interface SettingsResetResult {
  readonly ok: boolean
  /** What is kept on this computer is back at its defaults. */
  readonly local: boolean
  /** What the service keeps: not asked, done, not offered there, or not done. */
  readonly server: 'skipped' | 'ok' | 'unavailable' | 'failed'
}
