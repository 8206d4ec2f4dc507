/** The settings stored on this computer, as the preferences screen gets them. */
import type { LocalBehavior } from '../core/local_behavior'

export interface LocalState extends LocalBehavior {
  readonly status: string
}

export interface SettingsResetResult {
  readonly ok: boolean
  /** Whether the settings on this computer were reset. */
  readonly local: boolean
  /**
   * Whether the service's settings were reset: `skipped` if nobody is signed in, `unavailable` if
   * the service doesn't support it.
   */
  readonly server: 'skipped' | 'ok' | 'unavailable' | 'failed'
}

export type DefaultAppsReply =
  { readonly ok: true } | { readonly ok: false; readonly reason: string }
