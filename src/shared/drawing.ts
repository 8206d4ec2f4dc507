/** What comes of fetching and starting the drawing application, as the main window hears it. */

/** Not there any more, held back by the system, or an address that nothing opens. */
export type LaunchFailure = 'missing' | 'blocked' | 'no_handler'

export type PixoraLaunch =
  | {
      readonly status:
        'not_logged_in' | 'busy' | 'not_installed' | 'old_version' | 'started' | 'no_sso'
    }
  | { readonly status: 'failed'; readonly reason: LaunchFailure }

interface Failed {
  readonly status: 'failed'
  /** For the person, as it stands. */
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
