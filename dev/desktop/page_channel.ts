/** How the stand-in's two halves find each other in a page. */

/** The page's function that asks the host; the bridge takes it away before the page's scripts run. */
export const ASK = '__askDesktopShell'
/** Where the host's messages arrive in the page. */
export const HEAR = '__hearDesktopShell'

/** The host's message before it takes the page elsewhere. */
export const RELEASE = 'desktop-shell:release'

/** What a page tells: a new document, a move within it, the wish to leave it or to open another. */
export type Note = 'started' | 'moved' | 'leaves' | 'opens'

export type Answer = { readonly value: unknown } | { readonly error: string }
