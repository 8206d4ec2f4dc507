/** Results of downloading, installing and starting the drawing application. */

/**
 * Why the application didn't start: its program file is missing, the system refused to run the
 * file, or no program is registered for the application's links.
 */
export type LaunchFailure = 'missing' | 'blocked' | 'no_handler'

export type PixoraLaunch =
  | {
      readonly status:
        'not_logged_in' | 'busy' | 'not_installed' | 'old_version' | 'started' | 'no_sso'
    }
  | { readonly status: 'failed'; readonly reason: LaunchFailure }

interface Failed {
  readonly status: 'failed'
  /** Shown to the person unchanged. */
  readonly message: string
}

export type PixoraDownload =
  { readonly status: 'busy' } | { readonly status: 'ready'; readonly version: string } | Failed

export type PixoraInstall =
  | { readonly status: 'busy' | 'started' | 'no_sso' }
  | { readonly status: 'launch_failed'; readonly reason: LaunchFailure }
  | Failed

/** In bytes. */
export interface PixoraProgress {
  readonly received: number
  readonly total: number
}
