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

/** What every window of the client is made with. */
export interface WindowDeps {
  readonly open: (options: BrowserWindowConstructorOptions) => BrowserWindow
  readonly load: (window: BrowserWindow, page: string, query: Record<string, string>) => void
  readonly bridge: string
  /** The main screen without its task bar. */
  readonly workArea: () => Rectangle
  /** The same of every screen. */
  readonly workAreas: () => readonly Rectangle[]
  readonly icon: string
}

export interface PageWindowOptions extends BrowserWindowConstructorOptions {
  readonly page: string
  readonly query?: Record<string, string>
  /** Events whose last payload is sent again to each newly loaded page. */
  readonly repeats?: readonly EventName[]
  /** Told when the page was loaded again or its window closed. */
  readonly onLost?: () => void
}

/**
 * The window's page isn't throttled while hidden: reminders are read aloud from the tray.
 */
const PAGE_SETTINGS = Object.freeze({
  contextIsolation: true,
  sandbox: true,
  nodeIntegration: false,
  webSecurity: true,
  spellcheck: false,
  backgroundThrottling: false,
  autoplayPolicy: 'no-user-gesture-required',
})

/** Sends a page its events, in their order. Those for a page that can't listen yet wait. */
function createPageMail(contents: WebContents, repeats: readonly EventName[]) {
  const last = new Map<EventName, unknown>()
  let waiting: [EventName, unknown][] = []
  let listens = false

  function hold(event: EventName, payload: unknown) {
    if (repeats.includes(event)) waiting = waiting.filter(([other]) => other !== event)
    waiting.push([event, payload])
  }

  contents.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
    if (isMainFrame && !isSameDocument) listens = false
  })
  contents.on('render-process-gone', () => (listens = false))
  onNewDocument(contents, () => last.forEach((payload, event) => hold(event, payload)))
  // Ends every navigation, also one that was refused and left the old document in place.
  contents.on('did-stop-loading', () => {
    if (contents.isCrashed()) return
    listens = true
    for (const [event, payload] of waiting.splice(0)) contents.send(event, payload)
  })

  const send: SendEvent = (event, payload) => {
    if (repeats.includes(event)) last.set(event, payload)
    if (listens) contents.send(event, payload)
    else hold(event, payload)
  }
  return { send, dropWaiting: () => void (waiting = []) }
}

/** Only Windows counts a minimised window as hidden. */
const isSeen = (window: BrowserWindow) => window.isVisible() && !window.isMinimized()

/** Opens a hidden, hardened window with one of the client's pages. */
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
  // The page would put its own title in place of the window's.
  window.on('page-title-updated', (event) => event.preventDefault())
  const mail = createPageMail(contents, repeats)
  load(window, page, query)

  const alive = () => !window.isDestroyed()
  const send: SendEvent = (event, payload) => {
    if (alive()) mail.send(event, payload)
  }

  return Object.freeze({
    window,
    alive,
    send,
    /** `steal` also takes the focus from other applications. */
    bringToFront(steal = false) {
      if (contents.isCrashed()) {
        // It died too often to be loaded again by itself; what has waited since then is stale.
        mail.dropWaiting()
        contents.reload()
      }
      const wasSeen = isSeen(window)
      if (window.isMinimized()) window.restore()
      // The system brings back what is open on a screen that goes, but not what is hidden there.
      if (!wasSeen && !isOnScreen(window.getBounds(), workAreas()))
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
 * Tells the page whether anybody can see it. It can't know by itself: one that isn't throttled
 * counts as visible always.
 */
export function reportVisibility({ window, send }: PageWindow) {
  const tell = () => send(EVENTS.shown, isSeen(window))
  window.on('show', tell)
  window.on('hide', tell)
  window.on('minimize', tell)
  window.on('restore', tell)
}
