import type { BrowserWindowConstructorOptions, LoadFileOptions, Rectangle } from 'electron'
import { EventEmitter } from 'node:events'
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Page } from 'playwright-core'
import { openWindow } from './browser'
import { isPrevented } from './events'
import { appFolder, name } from './folders'
import { frameOf } from './frame'
import type { Frame } from './frame'
import type { PartOf } from './real'
import { screen } from './screen'
import { WebContents } from './web_contents'

const windows = new Set<BrowserWindow>()
let lastId = 0

/**
 * Emits `stayed` when a window refuses to close, and `all-closed` after the last one has closed.
 */
export const windowEvents = new EventEmitter()

/** The bounds of a new window, centred unless the client sets a position. */
function firstBounds({ x, y, width = 800, height = 600 }: BrowserWindowConstructorOptions) {
  const { workArea } = screen.getPrimaryDisplay()
  return {
    x: x ?? workArea.x + Math.round((workArea.width - width) / 2),
    y: y ?? workArea.y + Math.round((workArea.height - height) / 2),
    width,
    height,
  }
}

/**
 * A window of the client. Its state changes at once, as in Electron; the changes to Chromium's
 * window are queued.
 */
export class BrowserWindow
  extends EventEmitter
  implements PartOf<Omit<Electron.BrowserWindow, 'webContents'>>
{
  static getAllWindows = () => [...windows]

  readonly id = ++lastId
  readonly #contents: WebContents
  /** Whether a new window's size is that of its page, without title bar and borders. */
  readonly #asContent: boolean
  #page: Page | null = null
  /** The queued changes to Chromium's window. Resolves to null if that window failed to open. */
  #steps: Promise<Frame | null> = Promise.resolve(null)
  #bounds: Rectangle
  /** The bounds that Chromium's window was last given. */
  #placed: Rectangle | null = null
  /** The space that the title bar and the borders add to the page. */
  #edges = { width: 0, height: 0 }
  #title: string
  #state: 'hidden' | 'minimised' | 'shown' | 'destroyed' = 'hidden'

  constructor({ title = name, webPreferences, ...options }: BrowserWindowConstructorOptions = {}) {
    super()
    this.#title = title
    this.#bounds = firstBounds(options)
    this.#asContent = options.useContentSize ?? false
    this.#contents = new WebContents(() => this.#openPage(), webPreferences?.preload)
    this.#contents.on('page-title-updated', (_event, title: string) => this.#retitle(title))
    this.#contents.once('did-finish-load', () => this.emit('ready-to-show'))
    windows.add(this)
    if (options.show ?? true) this.show()
  }

  #openPage() {
    const opened = openWindow(this.#bounds)
    this.#placed = null
    this.#steps = opened.then((page) => this.#adopt(page)).catch(() => null)
    return opened
  }

  async #adopt(page: Page) {
    this.#page = page
    page.on('close', () => {
      if (page === this.#page) this.#forget()
    })
    page.on('dialog', (dialog) => {
      // `beforeunload` appears when the user closes the window. All other dialogs are dismissed, as
      // they would block the page.
      const stays = dialog.type() !== 'beforeunload' || this.#stays()
      void (stays ? dialog.dismiss() : dialog.accept()).catch(() => null)
    })
    const frame = await frameOf(page)
    this.#edges = frame.edges
    if (this.#asContent) this.#resizeTo(this.#bounds)
    await this.#draw(frame)
    return frame
  }

  /** Queues a change to Chromium's window. */
  #then(step: (frame: Frame) => Promise<unknown>) {
    this.#alive()
    this.#steps = this.#steps.then(async (frame) => {
      // The window may have been closed since the change was queued.
      if (frame && !this.isDestroyed()) await step(frame).catch(() => null)
      return frame
    })
  }

  /**
   * Applies the current state and bounds to Chromium's window. A minimised window can't be moved.
   */
  async #draw(frame: Frame) {
    const shown = this.#state === 'shown'
    if (shown) await frame.restore()
    if (this.#placed !== this.#bounds && (shown || this.#placed === null)) {
      this.#placed = this.#bounds
      await frame.place(this.#bounds)
    }
    if (!shown) await frame.minimise()
  }

  /** As in Electron, `show` is emitted even if the window is visible already. */
  #become(state: 'hidden' | 'minimised' | 'shown', event: string) {
    const changes = this.#state !== state
    this.#state = state
    this.#then((frame) => this.#draw(frame))
    if (changes || event === 'show') this.emit(event)
  }

  #resizeTo({ width, height }: { width: number; height: number }) {
    this.#bounds = {
      ...this.#bounds,
      width: width + this.#edges.width,
      height: height + this.#edges.height,
    }
  }

  #retitle(title: string) {
    if (!isPrevented(this, 'page-title-updated', {}, title, true)) this.#title = title
    else this.setTitle(this.#title)
  }

  #alive() {
    if (this.isDestroyed()) throw new TypeError('Object has been destroyed')
  }

  #forget() {
    if (this.isDestroyed()) return
    this.#state = 'destroyed'
    windows.delete(this)
    this.#contents.emit('destroyed')
    this.emit('closed')
    if (windows.size === 0) windowEvents.emit('all-closed')
  }

  get webContents() {
    this.#alive()
    return this.#contents
  }

  loadURL(url: string) {
    return this.#contents.loadURL(url)
  }
  loadFile(path: string, { query = {}, hash = '' }: LoadFileOptions = {}) {
    const url = pathToFileURL(resolve(appFolder, path))
    url.search = new URLSearchParams(query).toString()
    url.hash = hash
    return this.loadURL(url.href)
  }

  show() {
    this.#become('shown', 'show')
    this.focus()
  }
  showInactive() {
    this.#become('shown', 'show')
  }
  hide() {
    this.#become('hidden', 'hide')
  }
  minimize() {
    this.#become('minimised', 'minimize')
  }
  restore() {
    this.#become('shown', 'restore')
  }
  focus() {
    this.#then((frame) => frame.raise())
  }

  /** Asks the host whether the window has to stay open. */
  #stays() {
    const stays = isPrevented(this, 'close')
    if (stays) windowEvents.emit('stayed')
    return stays
  }

  /** Closes the window a little later, like Electron, which unloads the page first. */
  close() {
    this.#alive()
    if (!this.#stays()) setImmediate(() => this.destroy())
  }
  destroy() {
    if (this.isDestroyed()) return
    this.#forget()
    this.#steps.then((frame) => frame?.close()).catch(() => null)
  }

  setTitle(title: string) {
    this.#title = title
    this.#then((frame) => frame.retitle(title))
  }
  setBounds(bounds: Partial<Rectangle>) {
    this.#bounds = { ...this.#bounds, ...bounds }
    this.#then((frame) => this.#draw(frame))
  }
  setPosition(x: number, y: number) {
    this.setBounds({ x, y })
  }
  setContentSize(width: number, height: number) {
    this.#resizeTo({ width, height })
    this.#then((frame) => this.#draw(frame))
  }
  // Chromium can't keep a window on top.
  setAlwaysOnTop() {
    this.#alive()
  }
  moveTop() {
    this.#alive()
  }
  /** Chromium can't make a window transparent, only its page. */
  setOpacity(opacity: number) {
    const fade = `document.documentElement.style.opacity = ${String(opacity)}`
    this.#then(async () => this.#page?.evaluate(fade))
  }

  getBounds = () => ({ ...this.#bounds })
  getContentSize = () => [
    this.#bounds.width - this.#edges.width,
    this.#bounds.height - this.#edges.height,
  ]
  isVisible = () => this.#state === 'shown'
  isMinimized = () => this.#state === 'minimised'
  isDestroyed = () => this.#state === 'destroyed'
}
