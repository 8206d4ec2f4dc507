import { EVENTS } from '../../shared/channels'
import type { SendEvent } from '../../shared/channels'
import type { NavPayload } from '../../shared/records'
import { addContextMenu } from './context_menu'
import type { ShowMenu } from './context_menu'
import { createPageWindow, reportVisibility } from './page_window'
import type { PageWindow, WindowDeps } from './page_window'
import { MAIN_SIZE, mainWindowBounds } from './window_bounds'

const CAPTURE_MAX_WIDTH = 1600
/** The client quits if the page doesn't respond to a quit request within this time. */
const QUIT_RESPONSE_MS = 5000

export interface MainWindowDeps extends WindowDeps {
  readonly onPageLost: () => void
  /** Whether the assistant window has unsent text, which quitting would lose. */
  readonly isAiWindowWritten: () => boolean
  readonly showMenu: ShowMenu
  readonly quit: () => void
}

export interface MainWindowOptions {
  readonly startHidden: boolean
  readonly onHiddenToTray: () => void
  readonly closeToTray: () => boolean
}

/** A page of the client and, optionally, the item to show there. */
export type PageTarget = Partial<NavPayload> & Pick<NavPayload, 'page'>

/** The main window. Created once, then only hidden until the client quits. */
export function createMainWindowHolder(deps: MainWindowDeps) {
  let main: PageWindow | null = null
  let quitting = false
  /** Set if the window is requested before it exists: then it doesn't start hidden. */
  let isRequested = false
  /** Whether the page has reported an upload, unsent text or other work that quitting would lose. */
  let hasWorkInProgress = false
  let quitTimer: NodeJS.Timeout | undefined

  const aliveWindow = () => (main?.alive() ? main.window : null)

  function endClient() {
    quitting = true
    deps.quit()
  }

  /**
   * Quits when the person chooses to, and asks first if work would be lost. Shutdowns and
   * updates don't call this function, as they must not wait for an answer.
   */
  function requestQuit() {
    const hasWork = hasWorkInProgress || deps.isAiWindowWritten()
    if (!main?.alive() || !hasWork || main.window.webContents.isCrashed()) return endClient()
    main.bringToFront()
    main.send(EVENTS.quitAsk, null)
    quitTimer ??= setTimeout(endClient, QUIT_RESPONSE_MS)
  }

  function createMainWindow({ startHidden, onHiddenToTray, closeToTray }: MainWindowOptions) {
    const bounds = mainWindowBounds(deps.workArea())
    const staysHidden = startHidden && !isRequested
    main = createPageWindow(deps, {
      ...bounds,
      // With strong display scaling, the screen can be smaller than the minimum size.
      minWidth: Math.min(MAIN_SIZE.minWidth, bounds.width),
      minHeight: Math.min(MAIN_SIZE.minHeight, bounds.height),
      title: '岚禾百货·OA',
      page: 'main',
      // Part of the URL, as the page requests its first data before it can receive events.
      ...(staysHidden && { query: { hidden: '1' } }),
      onLost() {
        hasWorkInProgress = false
        deps.onPageLost()
      },
      repeats: [EVENTS.unread, EVENTS.shown],
    })
    reportVisibility(main)
    const { window } = main
    addContextMenu(window, deps.showMenu)
    // When Windows shuts down or an installer replaces the client, only windows get an event, not
    // `app`. `query-session-end` would be too early: the shutdown can still be cancelled.
    window.on('session-end', endClient)
    window.on('close', (event) => {
      if (quitting) return
      event.preventDefault()
      if (closeToTray()) {
        window.hide()
        onHiddenToTray()
      } else {
        // Deferred, because preventing a close also cancels a quit that starts in the same event.
        setImmediate(requestQuit)
      }
    })
    if (!staysHidden) window.once('ready-to-show', () => window.show())
  }

  /** Sends an event to the page of the main window. */
  const sendToMain: SendEvent = (event, payload) => main?.send(event, payload)

  function showMainWindow() {
    if (main?.alive()) main.bringToFront()
    else isRequested = true
  }

  return Object.freeze({
    createMainWindow,
    getMainWindow: aliveWindow,
    markQuitting: () => void (quitting = true),
    requestQuit,
    noteWork: (isUnderWay: boolean) => void (hasWorkInProgress = isUnderWay),
    /**
     * Handles the page's answers to a quit request: false at once, which ends the timeout, then the
     * person's decision.
     */
    answerQuit(mayQuit: boolean) {
      clearTimeout(quitTimer)
      quitTimer = undefined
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
    /** The page starts the drawing application, as it also shows the progress and errors. */
    startDrawing() {
      showMainWindow()
      sendToMain(EVENTS.pixoraOpen, null)
    },
    /** Takes the focus from the browser after a login there. */
    raiseMainWindow() {
      if (main?.alive()) main.bringToFront(true)
    },

    async captureMain() {
      const window = aliveWindow()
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
