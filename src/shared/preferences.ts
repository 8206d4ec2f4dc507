/** What a person keeps on this computer, as the preferences screen sees it. */
import type { LocalBehavior } from '../core/local_behavior'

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

export type DefaultAppsReply =
  { readonly ok: true } | { readonly ok: false; readonly reason: string }
