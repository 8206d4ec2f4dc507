import type { BrowserWindow } from 'electron'
import { EVENTS } from '../../shared/channels'
import { createNews } from '../base/news'
import { createPageWindow } from './page_window'
import type { PageWindow, WindowMeans } from './page_window'
import { fitsPopup, POPUP_SIZE, popupCorner } from './places'

/**
 * Reminders in the bottom right corner. The window never takes the focus, so nobody's
 * typing in another application is interrupted.
 */
export function createPopupHolder(means: WindowMeans) {
  let popup: PageWindow | null = null
  const closedByHand = createNews()

  function fitPopup(window: BrowserWindow) {
    const [width = 0, height = 0] = window.getContentSize()
    if (!fitsPopup({ width, height })) {
      window.setContentSize(POPUP_SIZE.width, POPUP_SIZE.height)
    }
    const { x, y } = popupCorner(means.workArea(), window.getBounds())
    window.setPosition(x, y)
  }

  function present(window: BrowserWindow) {
    if (window.isDestroyed()) return
    fitPopup(window)
    window.showInactive()
    window.moveTop()
  }

  function open() {
    const opened = createPageWindow(means, {
      ...POPUP_SIZE,
      ...popupCorner(means.workArea()),
      useContentSize: true,
      frame: false,
      resizable: false,
      minimizable: false,
      maximizable: false,
      fullscreenable: false,
      alwaysOnTop: true,
      skipTaskbar: true,
      title: '岚禾百货·OA 提醒',
      page: 'popup',
      webPreferences: { zoomFactor: 1 },
    })
    const { window } = opened
    const contents = window.webContents
    // Above full-screen windows too.
    window.setAlwaysOnTop(true, 'screen-saver')
    contents.on('did-finish-load', () => {
      contents.setZoomFactor(1)
      void contents.setVisualZoomLevelLimits(1, 1)
    })
    window.once('ready-to-show', () => present(window))
    contents.on('render-process-gone', () => window.destroy())
    window.on('close', () => {
      if (popup !== opened) return
      popup = null
      closedByHand.tell()
    })
    window.on('closed', () => {
      if (popup === opened) popup = null
    })
    popup = opened
  }

  return Object.freeze({
    getPopupWindow: () => (popup?.alive() ? popup.window : null),

    showPopup() {
      if (!popup?.alive()) {
        open()
        return
      }
      popup.send(EVENTS.popupUpdate, null)
      present(popup.window)
    },
    /** Lets an open popup read its content again. */
    refreshPopup: () => popup?.send(EVENTS.popupUpdate, null),
    closePopup() {
      const closing = popup
      popup = null
      if (closing?.alive()) closing.window.close()
    },
    /** Tells that somebody closed it without its buttons, as with Alt+F4. */
    onPopupClosed: closedByHand.hear,
  })
}
