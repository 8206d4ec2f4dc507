import type { BrowserWindow, WebContents } from 'electron'

const MAX_RELOADS = 3
/** Crashes that are further apart than this are no crash loop. */
const CRASH_LOOP_MS = 60_000

/**
 * Calls `listener` when the page has a new document: on its first load and on each reload.
 * Doesn't use `did-stop-loading`, which also fires after a hash change or a blocked navigation.
 */
export const onNewDocument = (contents: WebContents, listener: () => void) =>
  void contents.on('did-navigate', listener)

/**
 * Calls `listener` when the page was reloaded or its window closed, so that work for the page can
 * be stopped. The first load doesn't count.
 */
export function onPageLost(window: BrowserWindow, listener: () => void) {
  let opened = false
  onNewDocument(window.webContents, () => {
    if (opened) listener()
    opened = true
  })
  window.on('closed', listener)
}

/** Reloads a page after its process has crashed, but at most 3 times in a crash loop. */
export function reloadAfterCrash(window: BrowserWindow) {
  const contents = window.webContents
  let crashes = 0
  let lastCrash = -Infinity

  contents.on('render-process-gone', (_event, { reason }) => {
    if (reason === 'clean-exit') return
    const now = Date.now()
    crashes = now - lastCrash < CRASH_LOOP_MS ? crashes + 1 : 1
    lastCrash = now
    if (crashes > MAX_RELOADS) return
    // Deferred, as Electron is still cleaning up the crashed process during this event.
    setImmediate(() => {
      if (!window.isDestroyed()) contents.reload()
    })
  })
}
