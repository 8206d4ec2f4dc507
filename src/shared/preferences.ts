/** Settings stored on this computer, and replies to the actions of the preferences screen. */
import type { LocalBehavior } from '../core/local_behavior'

export interface LocalState extends LocalBehavior {
  readonly status: string
}

export interface SettingsResetResult {
  readonly ok: boolean
  /** Whether the settings on this computer were reset. */
  readonly local: boolean
  /**
   * Whether the voice settings in the service were reset: `skipped` if nobody is logged in,
   * `unavailable` if the service can't reset them.
   */
  readonly server: 'skipped' | 'ok' | 'unavailable' | 'failed'
}

export type DefaultAppsReply =
  { readonly ok: true } | { readonly ok: false; readonly reason: string }
