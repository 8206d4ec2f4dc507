import { EVENTS } from '../../shared/channels'
import type { SendEvent } from '../../shared/channels'
import type { NavPayload } from '../../shared/records'
import { addContextMenu } from './context_menu'
import type { ShowMenu } from './context_menu'
import { createPageWindow, reportVisibility } from './page_window'
import type { PageWindow, WindowDeps } from './page_window'
import { MAIN_SIZE, mainWindowBounds } from './window_bounds'

const CAPTURE_MAX_WIDTH = 1600
/** A page that doesn't say for so long that it asks hangs, and nobody can answer there. */
const ANSWER_MS = 5000

export interface MainWindowDeps extends WindowDeps {
  readonly onPageLost: () => void
  readonly showMenu: ShowMenu
  /** Ends the application. */
  readonly quit: () => void
}

export interface MainWindowOptions {
  readonly startHidden: boolean
  readonly onHiddenToTray: () => void
  readonly closeToTray: () => boolean
}

/** One of the client's pages, and what it shows first. */
export type PageTarget = Partial<NavPayload> & Pick<NavPayload, 'page'>

/** The window with the OA screens: made once, then only hidden until the application ends. */
export function createMainWindowHolder(deps: MainWindowDeps) {
  let main: PageWindow | null = null
  let quitting = false
  /** Somebody started the client again while it was still starting. */
  let wanted = false
  /** Something is under way that would end with the page, as that tells. */
  let isAtWork = false
  let patience: NodeJS.Timeout | undefined

  const living = () => (main?.alive() ? main.window : null)

  function endClient() {
    quitting = true
    deps.quit()
  }

  /** For a person who ends the client, and for nobody else: no shutdown and no update waits for it. */
  function quitByHand() {
    if (!main?.alive() || !isAtWork || main.window.webContents.isCrashed()) return endClient()
    main.bringToFront()
    main.send(EVENTS.quitAsk, null)
    patience ??= setTimeout(endClient, ANSWER_MS)
  }

  function createMainWindow({ startHidden, onHiddenToTray, closeToTray }: MainWindowOptions) {
    const bounds = mainWindowBounds(deps.workArea())
    const staysHidden = startHidden && !wanted
    main = createPageWindow(deps, {
      ...bounds,
      // Strong display scaling leaves less than that of a screen.
      minWidth: Math.min(MAIN_SIZE.minWidth, bounds.width),
      minHeight: Math.min(MAIN_SIZE.minHeight, bounds.height),
      title: '岚禾百货·OA',
      page: 'main',
      // An event would come too late: the page reads its first data while it loads.
      ...(staysHidden && { query: { hidden: '1' } }),
      onLost() {
        isAtWork = false
        deps.onPageLost()
      },
      repeats: [EVENTS.unread, EVENTS.shown],
    })
    reportVisibility(main)
    const { window } = main
    addContextMenu(window, deps.showMenu)
    // Windows shuts down, or an installer replaces the client, and tells the windows alone.
    // `query-session-end` says nothing yet: the person can still call the shutdown off.
    window.on('session-end', endClient)
    window.on('close', (event) => {
      if (quitting) return
      event.preventDefault()
      if (closeToTray()) {
        window.hide()
        onHiddenToTray()
      } else {
        // A close that is prevented calls off any quitting that has begun by its end.
        setImmediate(quitByHand)
      }
    })
    if (!staysHidden) window.once('ready-to-show', () => window.show())
  }

  const sendToMain: SendEvent = (event, payload) => main?.send(event, payload)

  function showMainWindow() {
    if (main?.alive()) main.bringToFront()
    else wanted = true
  }

  return Object.freeze({
    createMainWindow,
    getMainWindow: living,
    markQuitting: () => void (quitting = true),
    quitByHand,
    noteWork: (isUnderWay: boolean) => void (isAtWork = isUnderWay),
    /** Each answer tells that the page is alive; the person may take their time. */
    answerQuit(mayQuit: boolean) {
      clearTimeout(patience)
      patience = undefined
      if (mayQuit) endClient()
    },
    sendToMain,
    showMainWindow,
    openPage({ page, focusId = null, conversationId = null, aiLink }: PageTarget) {
      showMainWindow()
      const payload: NavPayload = { page, focusId, conversationId, ...(aiLink && { aiLink }) }
      sendToMain(EVENTS.navigate, payload)
    },
    openFeedback() {
      showMainWindow()
      sendToMain(EVENTS.openFeedback, null)
    },
    /** The page starts the drawing application, since it shows what can come of that. */
    startDrawing() {
      showMainWindow()
      sendToMain(EVENTS.pixoraOpen, null)
    },
    /** After a login in the browser, which has the focus by then. */
    raiseMainWindow() {
      if (main?.alive()) main.bringToFront(true)
    },

    async captureMain() {
      const window = living()
      if (!window) return { ok: false as const, reason: '主窗口不存在' }
      const picture = await window.webContents.capturePage()
      if (picture.isEmpty()) return { ok: false as const, reason: '主窗口没有画面，请先打开它' }
      const image =
        picture.getSize().width > CAPTURE_MAX_WIDTH
          ? picture.resize({ width: CAPTURE_MAX_WIDTH })
          : picture
      return { ok: true as const, dataUrl: image.toDataURL(), ...image.getSize() }
    },
  })
}
