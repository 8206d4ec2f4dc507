import type {
  BrowserWindow,
  BrowserWindowConstructorOptions,
  Rectangle,
  WebContents,
} from 'electron'
import { EVENTS } from '../../shared/channels'
import type { EventName, SendEvent } from '../../shared/channels'
import { harden } from './own_pages'
import { onNewDocument, onPageLost, reloadAfterCrash } from './page_lifecycle'
import { isOnScreen, mainWindowBounds } from './window_bounds'

export interface WindowDeps {
  readonly open: (options: BrowserWindowConstructorOptions) => BrowserWindow
  readonly load: (window: BrowserWindow, page: string, query: Record<string, string>) => void
  /** The path of the preload script. */
  readonly bridge: string
  /** The primary screen without its taskbar. */
  readonly workArea: () => Rectangle
  /** All screens without their taskbars. */
  readonly workAreas: () => readonly Rectangle[]
  readonly icon: string
}

export interface PageWindowOptions extends BrowserWindowConstructorOptions {
  readonly page: string
  readonly query?: Record<string, string>
  /** Events whose last payload is sent again to each newly loaded page. */
  readonly repeats?: readonly EventName[]
  /** Called when the page was reloaded or its window closed. */
  readonly onLost?: () => void
}

const PAGE_SETTINGS = Object.freeze({
  contextIsolation: true,
  sandbox: true,
  nodeIntegration: false,
  webSecurity: true,
  spellcheck: false,
  // The main window also reads reminders aloud while it is hidden.
  backgroundThrottling: false,
  autoplayPolicy: 'no-user-gesture-required',
})

/** Sends events to a page in order. Queues them while the page is loading or has crashed. */
function createEventQueue(contents: WebContents, repeats: readonly EventName[]) {
  const last = new Map<EventName, unknown>()
  let queued: [EventName, unknown][] = []
  let isReady = false

  function enqueue(event: EventName, payload: unknown) {
    if (repeats.includes(event)) queued = queued.filter(([other]) => other !== event)
    queued.push([event, payload])
  }

  contents.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
    if (isMainFrame && !isSameDocument) isReady = false
  })
  contents.on('render-process-gone', () => (isReady = false))
  onNewDocument(contents, () => last.forEach((payload, event) => enqueue(event, payload)))
  // Fires after every navigation, even a blocked one that kept the old document.
  contents.on('did-stop-loading', () => {
    if (contents.isCrashed()) return
    isReady = true
    for (const [event, payload] of queued.splice(0)) contents.send(event, payload)
  })

  const send: SendEvent = (event, payload) => {
    if (repeats.includes(event)) last.set(event, payload)
    if (isReady) contents.send(event, payload)
    else enqueue(event, payload)
  }
  return { send, clear: () => void (queued = []) }
}

/** Checks `isMinimized`, too: on Linux, `isVisible` is also true for minimised windows. */
const isShown = (window: BrowserWindow) => window.isVisible() && !window.isMinimized()

/** Creates a hidden, sandboxed window and loads one of the client's pages in it. */
export function createPageWindow(
  { open, load, bridge, icon, workArea, workAreas }: WindowDeps,
  { page, query = {}, repeats = [], onLost, webPreferences, ...options }: PageWindowOptions,
) {
  const window = open({
    ...options,
    show: false,
    autoHideMenuBar: true,
    icon,
    webPreferences: { ...PAGE_SETTINGS, preload: bridge, ...webPreferences },
  })
  const contents = window.webContents
  harden(contents)
  reloadAfterCrash(window)
  if (onLost) onPageLost(window, onLost)
  // Keeps the window's title instead of the page's.
  window.on('page-title-updated', (event) => event.preventDefault())
  const eventQueue = createEventQueue(contents, repeats)
  load(window, page, query)

  const alive = () => !window.isDestroyed()
  const send: SendEvent = (event, payload) => {
    if (alive()) eventQueue.send(event, payload)
  }

  return Object.freeze({
    window,
    alive,
    send,
    /** `steal` also takes the focus from other applications. */
    bringToFront(steal = false) {
      if (contents.isCrashed()) {
        // Crashed too often to be reloaded automatically. The queued events are outdated by now.
        eventQueue.clear()
        contents.reload()
      }
      const wasShown = isShown(window)
      if (window.isMinimized()) window.restore()
      // When a screen is disconnected, the system moves its visible windows, but not hidden ones.
      if (!wasShown && !isOnScreen(window.getBounds(), workAreas()))
        window.setBounds(mainWindowBounds(workArea(), window.getBounds()))
      window.show()
      if (steal) {
        window.setAlwaysOnTop(true)
        window.setAlwaysOnTop(false)
      }
      window.focus()
    },
  })
}

export type PageWindow = ReturnType<typeof createPageWindow>

/**
 * Reports to the page whether its window is visible. `document.visibilityState` can't tell: without
 * background throttling it is always "visible".
 */
export function reportVisibility({ window, send }: PageWindow) {
  const report = () => send(EVENTS.shown, isShown(window))
  window.on('show', report)
  window.on('hide', report)
  window.on('minimize', report)
  window.on('restore', report)
}
