import type { BrowserWindow, WebContents } from 'electron'

const MOST_DEATHS = 3
/** A page that has lived so long didn't die of being loaded. */
const SOUND_AFTER_MS = 60_000

/**
 * A window's page has a new document: whatever was begun for the old one is over. The end of
 * loading doesn't say so, for a change of the address's hash and a refused navigation end in it
 * too, and leave the document in place.
 */
export const onNewDocument = (contents: WebContents, hear: () => void) =>
  void contents.on('did-navigate', hear)

/**
 * Nobody is left who waits for what the window's page began: it has a new document, or is closed.
 * The first document is only the window's opening.
 */
export function onPageLost(window: BrowserWindow, hear: () => void) {
  let opened = false
  onNewDocument(window.webContents, () => {
    if (opened) hear()
    opened = true
  })
  window.on('closed', hear)
}

/** Loads a page again whose process has died, at its own address, unless it does nothing but die. */
export function reloadAfterCrash(window: BrowserWindow) {
  const contents = window.webContents
  let deaths = 0
  let lastDeath = -Infinity

  contents.on('render-process-gone', (_event, { reason }) => {
    if (reason === 'clean-exit') return
    const now = Date.now()
    deaths = now - lastDeath < SOUND_AFTER_MS ? deaths + 1 : 1
    lastDeath = now
    if (deaths > MOST_DEATHS) return
    // The shell is still clearing up while it tells.
    setImmediate(() => {
      if (!window.isDestroyed()) contents.reload()
    })
  })
}
