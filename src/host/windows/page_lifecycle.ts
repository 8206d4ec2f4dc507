import type { BrowserWindow, WebContents } from 'electron'

const MOST_DEATHS = 3
/** A crash so long after the last one is no crash loop. */
const SOUND_AFTER_MS = 60_000

/**
 * Calls `hear` when a new document replaces the page's old one, as after a reload.
 * `did-stop-loading` wouldn't do: it also fires after a hash change or a blocked navigation.
 */
export const onNewDocument = (contents: WebContents, hear: () => void) =>
  void contents.on('did-navigate', hear)

/**
 * Calls `hear` when the page that started something is gone: it was reloaded, or its window closed.
 * The first load doesn't count.
 */
export function onPageLost(window: BrowserWindow, hear: () => void) {
  let opened = false
  onNewDocument(window.webContents, () => {
    if (opened) hear()
    opened = true
  })
  window.on('closed', hear)
}

/** Reloads a page after its process has crashed, unless it is in a crash loop. */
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
    // Deferred, as Electron is still cleaning up the crashed process during this event.
    setImmediate(() => {
      if (!window.isDestroyed()) contents.reload()
    })
  })
}
