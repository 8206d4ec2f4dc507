import type { BrowserWindow, BrowserWindowConstructorOptions } from 'electron'
import type { EventName, SendEvent } from '../../shared/channels'
import { harden } from './own_pages'

/** What every window of the client is made with. */
export interface WindowMeans {
  readonly open: (options: BrowserWindowConstructorOptions) => BrowserWindow
  readonly load: (window: BrowserWindow, page: string, query: Record<string, string>) => void
  readonly bridge: string
  readonly icon: string
}

export interface PageWindowOptions extends BrowserWindowConstructorOptions {
  readonly page: string
  readonly query?: Record<string, string>
  /** Events whose last payload is sent again to each newly loaded page. */
  readonly repeats?: readonly EventName[]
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

/** Opens a hidden, hardened window with one of the client's pages. */
export function createPageWindow(
  { open, load, bridge, icon }: WindowMeans,
  { page, query = {}, repeats = [], webPreferences, ...options }: PageWindowOptions,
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
  // The page would put its own title in place of the window's.
  window.on('page-title-updated', (event) => event.preventDefault())

  const last = new Map<EventName, unknown>()
  let held: [EventName, unknown][] = []
  let loaded = false

  contents.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
    if (isMainFrame && !isSameDocument) loaded = false
  })
  // The end of every navigation, also of one that was refused and left the old page in place.
  contents.on('did-stop-loading', () => {
    loaded = true
    const waiting = held
    held = []
    for (const [event, payload] of [...waiting, ...last]) contents.send(event, payload)
  })
  load(window, page, query)

  /** Events for a page that is still loading wait, in their order. */
  const send: SendEvent = (event, payload) => {
    if (window.isDestroyed()) return
    const repeated = repeats.includes(event)
    if (repeated) last.set(event, payload)
    if (loaded) contents.send(event, payload)
    else if (!repeated) held.push([event, payload])
  }

  return Object.freeze({
    window,
    alive: () => !window.isDestroyed(),
    send,
  })
}

export type PageWindow = ReturnType<typeof createPageWindow>

/** Shows a window in front; `steal` also takes the focus from other applications. */
export function bringToFront(window: BrowserWindow, steal = false) {
  if (window.isMinimized()) window.restore()
  window.show()
  if (steal) {
    window.setAlwaysOnTop(true)
    window.setAlwaysOnTop(false)
  }
  window.focus()
}
