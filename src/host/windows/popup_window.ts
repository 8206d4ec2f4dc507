import type { BrowserWindow } from 'electron'
import { EVENTS } from '../../shared/channels'
import { createEmitter } from '../base/emitter'
import { createPageWindow } from './page_window'
import type { PageWindow, WindowDeps } from './page_window'
import { fitsPopup, POPUP_SIZE, popupCorner } from './window_bounds'

/** Within this time, a second click belongs to a double click. */
const DOUBLE_CLICK_MS = 500
/** Practically invisible. At an opacity of 0, clicks would go through the window. */
const INVISIBLE_OPACITY = 0.01

/**
 * The reminder popup in the bottom right corner. The window opens without taking the focus, so that
 * it doesn't interrupt typing in other applications.
 */
export function createPopupHolder(deps: WindowDeps) {
  let popup: PageWindow | null = null
  const closedManually = createEmitter()
  let clickedAt = -Infinity

  function fitPopup(window: BrowserWindow) {
    const [width = 0, height = 0] = window.getContentSize()
    if (!fitsPopup({ width, height })) {
      window.setContentSize(POPUP_SIZE.width, POPUP_SIZE.height)
    }
    const { x, y } = popupCorner(deps.workArea(), window.getBounds())
    window.setPosition(x, y)
  }

  function present(window: BrowserWindow) {
    if (window.isDestroyed()) return
    fitPopup(window)
    window.showInactive()
    window.moveTop()
  }

  function open() {
    const opened = createPageWindow(deps, {
      ...POPUP_SIZE,
      ...popupCorner(deps.workArea()),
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
    // Stays above full-screen windows, too.
    window.setAlwaysOnTop(true, 'screen-saver')
    contents.on('did-finish-load', () => {
      contents.setZoomFactor(1)
      void contents.setVisualZoomLevelLimits(1, 1)
    })
    window.once('ready-to-show', () => present(window))
    contents.on('render-process-gone', () => window.destroy())
    contents.on('before-mouse-event', (event, { type }) => {
      if (popup !== opened) event.preventDefault()
      else if (type === 'mouseUp') clickedAt = performance.now()
    })
    window.on('close', () => {
      if (popup !== opened) return
      popup = null
      closedManually.emit()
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
    /** Makes an open popup reload its content. */
    refreshPopup: () => popup?.send(EVENTS.popupUpdate, null),
    /**
     * Closes the popup. Right after a click it first turns invisible for a moment, to catch the
     * second click of a double click, which would otherwise hit the window below.
     */
    closePopup() {
      const closing = popup
      popup = null
      if (!closing?.alive()) return
      const wait = clickedAt + DOUBLE_CLICK_MS - performance.now()
      if (wait <= 0) {
        closing.window.close()
        return
      }
      closing.window.setOpacity(INVISIBLE_OPACITY)
      setTimeout(() => {
        if (closing.alive()) closing.window.close()
      }, wait)
    },
    /** Emits when the user closes the popup without one of its buttons, such as with Alt+F4. */
    onPopupClosed: closedManually.on,
  })
}
