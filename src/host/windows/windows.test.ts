/*
 * Runs the main, assistant and popup windows on fake Electron windows and checks how they open,
 * load, crash and close. `setUp` passes `createWindows` an `open` function that keeps each
 * `FakeWindow` in a list, in the order of creation, and `at` reads that list by index. The fakes
 * do nothing by themselves: a test emits Electron's events through helpers such as `load`, `crash`
 * and `close`, then looks at the recorded calls and sent messages. As `quit` is only a spy, a test
 * can go on after the client has "quit".
 */
import type { BrowserWindow, BrowserWindowConstructorOptions, Session } from 'electron'
import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import { EVENTS } from '../../shared/channels'
import type { NavPayload } from '../../shared/records'
import { refusePermissions } from './own_pages'
import { createWindows } from './windows'

const AREA = { x: 0, y: 0, width: 1920, height: 1040 }
/**
 * A second screen to the right of the first one. It only matters for deciding whether a window is
 * still on a screen.
 */
const BESIDE = { x: 1920, y: 0, width: 1280, height: 1000 }
const PAGE = 'file:///client/pages/main.html?a=1'

class FakeContents extends EventEmitter {
  readonly sent: unknown[] = []
  opens: (() => { action: string }) | null = null
  /**
   * The address has a hash that `PAGE` lacks, so a reload of the page must be recognised without
   * comparing the hash.
   */
  getURL = () => `${PAGE}#/oa/plans/0`
  send = (...message: unknown[]) => this.sent.push(message)
  setWindowOpenHandler = (handler: () => { action: string }) => (this.opens = handler)
  setZoomFactor = vi.fn()
  setVisualZoomLevelLimits = vi.fn(() => Promise.resolve())
  /**
   * Returns whether the navigation was allowed, that is, whether no listener prevented it. It
   * doesn't load anything.
   */
  navigate(url: string) {
    const event = { url, preventDefault: vi.fn() }
    this.emit('will-navigate', event)
    return event.preventDefault.mock.calls.length === 0
  }
  startNavigation = () =>
    this.emit('did-start-navigation', { isMainFrame: true, isSameDocument: false })
  /**
   * The order matters to the event queue: the start of the navigation makes it hold events back,
   * `did-navigate` adds the repeated ones, and `did-stop-loading` sends them all. `crashed` must
   * be reset first, as the queue isn't sent for a crashed page.
   */
  load() {
    this.crashed = false
    this.startNavigation()
    this.emit('did-navigate')
    this.emit('did-finish-load')
    this.emit('did-stop-loading')
  }
  /**
   * Stays in the same document, so there is no `did-navigate`, but `did-stop-loading` fires all
   * the same.
   */
  changeHash() {
    this.emit('did-start-navigation', { isMainFrame: true, isSameDocument: true })
    this.emit('did-navigate-in-page')
    this.emit('did-stop-loading')
  }
  crashed = false
  isCrashed = () => this.crashed
  /**
   * Loads at once, unlike a real reload, so that queued events have been sent when `reload`
   * returns.
   */
  reload = vi.fn(() => this.load())
  crash(reason = 'crashed') {
    this.crashed = true
    this.emit('render-process-gone', {}, { reason })
  }
}

class FakeWindow extends EventEmitter {
  readonly webContents = new FakeContents()
  readonly calls: string[] = []
  destroyed = false
  content = [380, 260]
  bounds = { x: 0, y: 0, width: 380, height: 260 }
  readonly options: BrowserWindowConstructorOptions
  constructor(options: BrowserWindowConstructorOptions) {
    super()
    this.options = options
  }
  private record = (call: string) => () => void this.calls.push(call)
  isDestroyed = () => this.destroyed
  isMinimized = () => false
  /**
   * Derived from the recorded calls: the window is visible if the last one apart from `focus` was
   * `show`. `showInactive` doesn't count, which is enough for these tests, as only the popup uses
   * it.
   */
  isVisible = () => this.calls.filter((call) => call !== 'focus').at(-1) === 'show'
  show = this.record('show')
  showInactive = this.record('showInactive')
  hide = this.record('hide')
  focus = this.record('focus')
  moveTop = this.record('moveTop')
  setAlwaysOnTop = vi.fn()
  setOpacity = vi.fn()
  setTitle = vi.fn()
  getContentSize = () => this.content
  setContentSize = vi.fn()
  getBounds = () => this.bounds
  setPosition = vi.fn()
  setBounds = vi.fn()
  /**
   * Emits `closed` without `close`, as in Electron, so listeners can't prevent it.
   */
  destroy = () => {
    this.destroyed = true
    this.emit('closed')
  }
  /**
   * Returns whether a listener prevented the closing. If none did, the window is destroyed.
   */
  close() {
    const event = { preventDefault: vi.fn() }
    this.emit('close', event)
    const prevented = event.preventDefault.mock.calls.length > 0
    if (!prevented) this.destroy()
    return prevented
  }
}

function setUp({ workArea = AREA } = {}) {
  const opened: FakeWindow[] = []
  const quit = vi.fn()
  const windows = createWindows({
    open(options) {
      const window = new FakeWindow(options)
      opened.push(window)
      return window as unknown as BrowserWindow
    },
    load: vi.fn(),
    bridge: 'bridge.cjs',
    icon: 'icon.ico',
    workArea: () => workArea,
    workAreas: () => [workArea, BESIDE],
    showMenu: vi.fn(),
    quit,
  })
  // Throws for a missing window, so that a test fails with a clear message and not on `undefined`.
  const at = (index: number) => {
    const window = opened[index]
    if (!window) throw new Error(`no window ${index}`)
    return window
  }
  const openMain = (options = {}) => {
    windows.createMainWindow({
      startHidden: false,
      onHiddenToTray: vi.fn(),
      closeToTray: () => true,
      ...options,
    })
    // The window created last is the main window, even if a test has opened others before.
    return at(opened.length - 1)
  }
  return { windows, opened, at, openMain, quit }
}

test("all three windows are sandboxed and can't open other pages", () => {
  const { windows, opened, openMain } = setUp()
  openMain()
  windows.showAiWindow({ conversationId: 7, title: '退货率' })
  windows.showPopup()

  expect(opened.map(({ options }) => options.title)).toEqual([
    '岚禾百货·OA',
    'AI经营助手 · 退货率',
    '岚禾百货·OA 提醒',
  ])
  for (const { options, webContents } of opened) {
    expect(options).toMatchObject({ show: false, autoHideMenuBar: true, icon: 'icon.ico' })
    // Only the popup sets a zoom factor. Adding it to the options of each window lets one expected
    // object fit all three.
    expect({ ...options.webPreferences, zoomFactor: 1 }).toEqual({
      preload: 'bridge.cjs',
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      webSecurity: true,
      spellcheck: false,
      backgroundThrottling: false,
      autoplayPolicy: 'no-user-gesture-required',
      zoomFactor: 1,
    })
    expect(webContents.opens?.()).toEqual({ action: 'deny' })
    expect(webContents.navigate('https://oa.lanhe.example/')).toBe(false)
    expect(webContents.navigate('file:///client/pages/other.html')).toBe(false)
    // Pages reload themselves when the person starts or stops viewing the client as somebody else.
    expect(webContents.navigate(PAGE)).toBe(true)
  }
})

test('pages have no permission except to write to the clipboard', () => {
  const session = {
    setPermissionRequestHandler: vi.fn(),
    setPermissionCheckHandler: vi.fn(),
  }
  refusePermissions(session as unknown as Session)
  const request = session.setPermissionRequestHandler.mock.calls[0]?.[0]
  const check = session.setPermissionCheckHandler.mock.calls[0]?.[0]

  // Each case goes through both handlers, as Electron asks one for requests and the other for
  // synchronous checks, and they must agree. The second case shows that the permission also
  // depends on the requesting address.
  for (const [permission, requestingUrl, allowed] of [
    ['clipboard-sanitized-write', PAGE, true],
    ['clipboard-sanitized-write', 'https://oa.lanhe.example/', false],
    ['clipboard-read', PAGE, false],
    ['media', PAGE, false],
    ['notifications', PAGE, false],
  ]) {
    const callback = vi.fn()
    request(null, permission, callback, { requestingUrl })
    expect(callback).toHaveBeenCalledWith(allowed)
    expect(check(null, permission, requestingUrl, { requestingUrl })).toBe(allowed)
  }
})

test('events wait until the page has loaded, and a reload repeats the unread count', () => {
  const [first, second] = [7, 8].map(
    (focusId) => ({ page: 'inbox', focusId, conversationId: null }) as const,
  ) as [NavPayload, NavPayload]
  const { windows, openMain } = setUp()
  windows.sendToMain(EVENTS.unread, 1)
  const { webContents } = openMain()
  windows.sendToMain(EVENTS.unread, 2)
  windows.sendToMain(EVENTS.navigate, first)
  windows.sendToMain(EVENTS.unread, 3)
  windows.sendToMain(EVENTS.navigate, second)
  expect(webContents.sent).toEqual([])

  // Before the load, the queue is `first`, 3, `second`, as a new unread count replaces the old one
  // while navigations are all kept. `did-navigate` then queues the last count again, which removes
  // the 3 from the middle and puts it at the end.
  const atFirst = [
    [EVENTS.navigate, first],
    [EVENTS.navigate, second],
    [EVENTS.unread, 3],
  ]
  webContents.load()
  expect(webContents.sent).toEqual(atFirst)

  // A hash change keeps the page ready, so the next event is sent at once. The load after it
  // repeats just the unread count and no navigation, as repeating one would move the person to
  // another page again.
  webContents.changeHash()
  windows.sendToMain(EVENTS.quietChanged, null)
  webContents.load()
  expect(webContents.sent).toEqual([...atFirst, [EVENTS.quietChanged, null], [EVENTS.unread, 3]])
})

test('events sent during a blocked navigation still reach the page', () => {
  const { windows, openMain } = setUp()
  const { webContents } = openMain()
  webContents.load()
  // The navigation has started but never reaches `did-navigate`. Events are queued from here on,
  // and only `did-stop-loading` can release them.
  webContents.startNavigation()
  expect(webContents.navigate('file:///dropped.pdf')).toBe(false)
  windows.sendToMain(EVENTS.unread, 4)
  windows.sendToMain(EVENTS.openFeedback, null)
  webContents.emit('did-stop-loading')
  expect(webContents.sent).toEqual([
    [EVENTS.unread, 4],
    [EVENTS.openFeedback, null],
  ])
})

test('a page that keeps crashing reloads 3 times, and again when its window is shown', async () => {
  const { windows, openMain } = setUp()
  const { webContents } = openMain()
  webContents.load()
  const crashAgain = async () => {
    webContents.crash()
    windows.sendToMain(EVENTS.openFeedback, null)
    // The reload was scheduled with `setImmediate` during the crash, before this one, so it has
    // run when the wait ends.
    await new Promise(setImmediate)
  }
  // Crashes 1 to 3 each cause a reload that delivers the waiting event. Crashes 4 and 5 exceed the
  // limit, so their two events stay in the queue.
  for (let count = 0; count < 5; count += 1) await crashAgain()
  expect(webContents.reload).toHaveBeenCalledTimes(3)
  expect(webContents.sent).toHaveLength(3)

  windows.openFeedback()
  expect(webContents.reload).toHaveBeenCalledTimes(4)
  // One more message, not three: the two events left from crashes 4 and 5 were dropped before the
  // reload.
  expect(webContents.sent).toHaveLength(4)

  // Moves the clock on by a minute, so the next crash starts a new count at 1 and is followed by a
  // reload. Only `Date` is faked, as `crashAgain` needs the real `setImmediate`.
  vi.useFakeTimers({ now: Date.now() + 60_000, toFake: ['Date'] })
  await crashAgain()
  vi.useRealTimers()
  expect(webContents.reload).toHaveBeenCalledTimes(5)
})

test('closing the main window hides it or quits the client, depending on the setting', async () => {
  const { openMain, quit, windows } = setUp()
  const onHiddenToTray = vi.fn()
  let closeToTray = true
  const main = openMain({ onHiddenToTray, closeToTray: () => closeToTray })
  main.emit('ready-to-show')

  expect(main.close()).toBe(true)
  expect(main.calls).toEqual(['show', 'hide'])
  expect(onHiddenToTray).toHaveBeenCalledOnce()

  closeToTray = false
  expect(main.close()).toBe(true)
  // The closing is prevented at first and `quit` is called a moment later, so the test has to poll
  // for it. After that, the window may really close.
  expect(quit).not.toHaveBeenCalled()
  await expect.poll(() => quit).toHaveBeenCalledOnce()
  expect(main.close()).toBe(false)
  // The window is destroyed by now, and sending to it must be ignored, as events can still arrive
  // while the client quits.
  expect(() => windows.sendToMain(EVENTS.unread, 1)).not.toThrow()
})

// A window needs an overlap of 50 pixels with a screen in both directions. The maximised one
// reaches from -1432 to 8, which leaves only 8 pixels on the main screen, so it is moved. Centred,
// it gets x = (1920 - 1440) / 2 = 240 and y = (1040 - 1000) / 2 = 20.
test.each([
  ['on the main screen', { x: 200, y: 20 }, null],
  ['on the second screen', { x: 2100, y: 100 }, null],
  ['on a disconnected screen', { x: -1500, y: 100 }, { x: 240, y: 20 }],
  ['maximised on a disconnected screen', { x: -1432, y: -8 }, { x: 240, y: 20 }],
])('a main window that was closed %s reopens where it is visible', (_, place, moved) => {
  const { openMain, windows } = setUp()
  const main = openMain()
  const size = { width: 1440, height: 1000 }
  main.bounds = { ...place, ...size }
  windows.showMainWindow()
  expect(main.setBounds.mock.calls).toEqual(moved ? [[{ ...moved, ...size }]] : [])
  // A window that is already open isn't moved.
  main.bounds = { x: 9000, y: 0, ...size }
  main.setBounds.mockClear()
  windows.showMainWindow()
  expect(main.setBounds).not.toHaveBeenCalled()
})

test('only a login puts the main window above other programs, and only for a moment', () => {
  const { openMain, windows } = setUp()
  const main = openMain()
  windows.showMainWindow()
  expect(main.setAlwaysOnTop).not.toHaveBeenCalled()
  windows.raiseMainWindow()
  expect(main.setAlwaysOnTop.mock.calls).toEqual([[true], [false]])
  windows.markQuitting()
  expect(main.close()).toBe(false)
})

test('the client quits when Windows shuts down, but not while the shutdown can still be cancelled', () => {
  const { openMain, quit } = setUp()
  const main = openMain()
  // The shutdown may still be cancelled at this point, so closing only hides the window.
  // `session-end` is final: it quits and lets the window close.
  main.emit('query-session-end')
  main.close()
  expect([main.calls, quit.mock.calls]).toEqual([['hide'], []])
  main.emit('session-end')
  expect(quit).toHaveBeenCalledOnce()
  expect(main.close()).toBe(false)
})

test('quitting asks about work in progress and unsent text in the assistant window, except at a shutdown or after a crash', async () => {
  const { openMain, quit, windows } = setUp()
  const main = openMain({ closeToTray: () => false })
  main.webContents.load()
  windows.noteWork(true)
  expect(main.close()).toBe(true)
  await expect.poll(() => main.webContents.sent).toEqual([[EVENTS.quitAsk, null]])
  windows.answerQuit(false)
  expect([main.calls, quit.mock.calls]).toEqual([['show', 'focus'], []])
  // The work is still noted here, but a shutdown leaves no time for a question, so the client
  // quits without asking.
  main.emit('session-end')
  expect(quit).toHaveBeenCalledTimes(1)

  // Reloading or crashing ends the page's work.
  main.webContents.load()
  windows.requestQuit()
  windows.noteWork(true)
  main.webContents.crash()
  windows.requestQuit()
  // One call came from the end of the session, one after the reload and one after the crash. The
  // last two would have led to a question if the noted work had outlived its page.
  expect(quit).toHaveBeenCalledTimes(3)

  main.webContents.load()
  windows.showAiWindow({ conversationId: null, title: '' })
  windows.noteAiWindow('', true)
  windows.requestQuit()
  // The count stays at 3, as the unsent text in the assistant window holds up the quitting.
  expect(quit).toHaveBeenCalledTimes(3)
})

test('the main window fits the screen, and ignores startHidden if it was already requested', () => {
  const { openMain } = setUp({ workArea: { x: 10, y: 20, width: 1280, height: 720 } })
  const main = openMain({ startHidden: true })
  main.emit('ready-to-show')
  expect(main.calls).toEqual([])
  // The default size of 1440 x 990 is larger than this area in both directions, so the window
  // fills it exactly.
  expect(main.options).toMatchObject({ x: 10, y: 20, width: 1280, height: 720 })

  // The area is lower than the usual minimum height of 600, so the minimum drops to 569 as well.
  // Otherwise it would force the window beyond the screen. The minimum width of 900 still fits and
  // stays.
  const scaled = setUp({ workArea: { x: 0, y: 0, width: 1097, height: 569 } }).openMain()
  expect(scaled.options).toMatchObject({ height: 569, minWidth: 900, minHeight: 569 })

  const requestedEarly = setUp()
  requestedEarly.windows.showMainWindow()
  const requested = requestedEarly.openMain({ startHidden: true })
  requested.emit('ready-to-show')
  expect(requested.calls).toEqual(['show'])
})

test('the popup opens in its corner without the focus, and reports a manual close', () => {
  const { windows, at, opened } = setUp()
  windows.showPopup()
  const popup = at(0)
  // 5 pixels too narrow, which is more than the tolerance of 1, so the content size is set again.
  // The fake keeps its bounds, and the corner is computed from this outer size of 390 x 270, not
  // from the content.
  popup.content = [375, 260]
  popup.bounds = { x: 0, y: 0, width: 390, height: 270 }
  popup.emit('ready-to-show')
  popup.webContents.load()
  expect(popup.setContentSize).toHaveBeenCalledWith(380, 260)
  expect(popup.setPosition).toHaveBeenLastCalledWith(1920 - 390 - 12, 1040 - 270 - 12)

  // One pixel off in each direction is put down to display scaling, so the size isn't set a second
  // time.
  popup.content = [381, 259]
  windows.showPopup()
  expect(popup.setContentSize).toHaveBeenCalledOnce()
  expect(popup.webContents.sent).toEqual([[EVENTS.popupUpdate, null]])
  expect(popup.calls).toEqual(['showInactive', 'moveTop', 'showInactive', 'moveTop'])

  // A crashed popup is destroyed rather than reloaded, so the next call has to open a new window.
  popup.webContents.crash()
  windows.showPopup()
  expect(opened).toHaveLength(2)

  // The listener calls `closePopup` itself. This must not lead to a second event, which holds
  // because the popup is forgotten before the event is emitted.
  const onClosed = vi.fn(windows.closePopup)
  windows.onPopupClosed(onClosed)
  windows.closePopup()
  expect([at(1).destroyed, onClosed.mock.calls.length]).toEqual([true, 0])
  windows.showPopup()
  at(2).close()
  expect(onClosed).toHaveBeenCalledOnce()
})

test('a popup closed by a click catches a second click, even while another popup opens', () => {
  vi.useFakeTimers()
  const { windows, at, opened } = setUp()
  const mouse = (index: number, type: string) => {
    const event = { preventDefault: vi.fn() }
    at(index).webContents.emit('before-mouse-event', event, { type })
    return event.preventDefault.mock.calls.length === 0
  }
  windows.showPopup()
  expect(mouse(0, 'mouseUp')).toBe(true)
  // 200 of the 500 milliseconds for a double click pass, so the popup stays for another 300,
  // invisible.
  vi.advanceTimersByTime(200)
  windows.closePopup()
  expect(at(0).setOpacity).toHaveBeenCalledOnce()
  // The popup that is closing no longer counts as the current one, so its mouse events are
  // swallowed.
  expect(mouse(0, 'mouseDown')).toBe(false)
  windows.showPopup()
  expect(opened).toHaveLength(2)
  vi.advanceTimersByTime(299)
  expect(at(0).destroyed).toBe(false)
  vi.advanceTimersByTime(1)
  // The end of the first popup must not make the holder forget the second one, which is current by
  // now.
  expect([at(0).destroyed, at(1).destroyed]).toEqual([true, false])
  // Without a recent click, the popup closes at once.
  windows.closePopup()
  // The click was exactly 500 milliseconds ago, so there is nothing left to wait for.
  expect(at(1).destroyed).toBe(true)
  vi.useRealTimers()
})

test('opening another conversation reuses the open assistant window', () => {
  const { windows, at, opened } = setUp({ workArea: { x: 0, y: 0, width: 1280, height: 720 } })
  windows.showAiWindow({ conversationId: null, title: '' })
  // Without a conversation title, the window has just the general one. Its height of 900 is cut to
  // the 720 of the work area.
  expect(at(0).options).toMatchObject({ title: 'AI经营助手', width: 820, height: 720 })
  at(0).webContents.load()
  windows.showAiWindow({ conversationId: 9, title: '促销' })
  expect(opened).toHaveLength(1)
  expect(at(0).webContents.sent).toEqual([[EVENTS.aiV2Open, { conversationId: 9 }]])
})

test('the assistant window asks before unsent text is lost, unless the client quits', () => {
  const { windows, at } = setUp()
  // Expects the previous assistant window to be gone, as an open one would be reused and
  // `at(index)` would throw.
  const open = (index: number) => {
    windows.showAiWindow({ conversationId: 9, title: '促销' })
    at(index).webContents.load()
    windows.noteAiWindow('退货率', true)
    return at(index)
  }
  const ai = open(0)
  expect(ai.setTitle).toHaveBeenLastCalledWith('AI经营助手 · 退货率')
  expect(ai.close()).toBe(true)
  expect(ai.webContents.sent).toContainEqual([EVENTS.aiWindowClosing, null])
  expect(windows.isAiWindowWritten()).toBe(true)
  // Closes without asking again, although the text is still unsent, and resets the note about it.
  windows.closeAiWindow()
  expect([ai.destroyed, windows.isAiWindowWritten()]).toEqual([true, false])

  const crashed = open(1)
  crashed.webContents.crash()
  // A crashed page can't answer a question, so the window must close without one.
  expect(crashed.close()).toBe(false)
  const last = open(2)
  windows.markQuitting()
  expect(last.close()).toBe(false)
})

test('onChatPageLost fires when a page is reloaded or closed, not when it first loads', () => {
  const { windows, opened, at, openMain } = setUp()
  const lost = vi.fn()
  windows.onChatPageLost(lost)
  openMain().webContents.load()
  windows.showAiWindow({ conversationId: null, title: '' })
  at(1).webContents.load()
  // Neither the hash change nor the navigation that stops before `did-navigate` replaces the
  // document, so the page isn't lost.
  at(0).webContents.changeHash()
  at(0).webContents.startNavigation()
  at(0).webContents.emit('did-stop-loading')
  expect([opened.length, lost.mock.calls.length]).toEqual([2, 0])
  // This is the second `did-navigate` of the main window, and so its first reload.
  at(0).webContents.load()
  at(1).close()
  expect(lost.mock.calls).toEqual([['main'], ['ai']])
})
