import type { HandlerDetails, WindowOpenHandlerResponse } from 'electron'
import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { isPrevented } from './events'
import { pictureOf } from './image'
import { handleRequest } from './ipc'
import { RELEASE } from './page_channel'
import type { FromHost, FromPage, PageEvent } from './page_channel'
import { connectPage } from './page_connection'
import type { PartOf } from './real'
import { applyPermissions } from './session'

let lastId = 0

/** Wraps the bridge, a CommonJS module, so that it runs as a plain script. */
const asScript = (module: string) =>
  `(() => { const module = { exports: {} }, exports = module.exports\n${module}\n})()`

const withoutHash = (address: string) => address.split('#', 1)[0]

const fileOf = (address: string) => new URL(address).pathname.split('/').at(-1)

/** The page in a window. */
export class WebContents extends EventEmitter implements PartOf<Electron.WebContents> {
  readonly id = ++lastId
  readonly #open: () => Promise<Page>
  readonly #preload: string | undefined
  #opened: Promise<Page>
  #page: Page | null = null
  #send: (message: FromHost) => Promise<void> = () => Promise.resolve()
  #loading = false
  #crashed = false
  #destroyed = false
  #judgeWindow: (details: HandlerDetails) => WindowOpenHandlerResponse = () => ({ action: 'allow' })

  constructor(open: () => Promise<Page>, preload: string | undefined) {
    super()
    this.#open = open
    this.#preload = preload
    this.#opened = this.#begin()
    this.once('destroyed', () => (this.#destroyed = true))
  }

  #begin() {
    const opened = this.#open().then(async (page) => {
      this.#page = page
      await this.#prepare(page, this.#preload)
      return page
    })
    // Avoids an unhandled rejection if no caller awaits the page. A caller that does still gets the
    // error.
    opened.catch(() => null)
    return opened
  }

  async #prepare(page: Page, preload: string | undefined) {
    page.on('load', () => void this.#finishLoad(page))
    page.on('console', (message) => {
      if (['warning', 'error'].includes(message.type())) this.#report(message.text())
    })
    page.on('pageerror', (error) => this.#report(error.stack ?? String(error)))
    page.on('download', (download) => {
      this.#report(`Electron would ask where to save ${download.suggestedFilename()}`)
    })
    page.on('crash', () => {
      this.#crashed = true
      this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 })
    })
    this.#send = await connectPage(
      page,
      (message, respond) => void this.#onMessage(message, respond),
    )
    if (preload) await page.addInitScript(asScript(readFileSync(preload, 'utf8')))
  }

  async #onMessage(message: FromPage, respond: (response: FromHost) => void) {
    // A page still exists for a moment after its window has closed. Its messages are ignored.
    if (this.#destroyed) return
    if ('menuFor' in message) this.emit('context-menu', {}, message.menuFor)
    // The page has already received the click, so the host can't prevent it here.
    else if ('mouse' in message)
      isPrevented(this, 'before-mouse-event', {}, { type: message.mouse })
    else if ('event' in message) this.#onPageEvent(message.event, message.url)
    else respond({ id: message.id, outcome: await handleRequest(this, message) })
  }

  /** Prints a message about the page in the terminal. */
  #report(text: string) {
    if (!this.#destroyed) console.warn(`[${fileOf(this.getURL()) ?? ''}] ${text}`)
  }

  #onPageEvent(event: PageEvent, url: string) {
    switch (event) {
      case 'opens': {
        const { action } = this.#judgeWindow({ url } as HandlerDetails)
        if (action === 'allow') this.#report("The stand-in can't open windows for pages")
        return
      }
      case 'started':
        this.emit('did-navigate', {}, url, -1, '')
        return
      case 'moved':
        this.emit('did-start-navigation', { url, isMainFrame: true, isSameDocument: true })
        this.emit('did-navigate-in-page', {}, url, true)
        // Electron treats navigation within a loaded document as a short load.
        if (!this.#loading) this.emit('did-stop-loading')
        return
      case 'leaves':
        this.#startLoading(url)
        if (isPrevented(this, 'will-navigate', { url, isMainFrame: true }, url)) this.#stopLoading()
        else this.#goTo(url).catch(() => null)
    }
  }

  #startLoading(url: string) {
    this.#loading = true
    this.emit('did-start-navigation', { url, isMainFrame: true, isSameDocument: false })
  }

  /** Ends every load, even one that was refused and left the old document in place. */
  #stopLoading() {
    this.#loading = false
    this.emit('did-stop-loading')
  }

  async #finishLoad(page: Page) {
    try {
      // Reading the title counts as a user gesture. Without one, Chromium wouldn't let the page
      // keep its window from closing.
      const title = await page.title()
      this.emit('page-title-updated', {}, title, true)
      this.emit('did-finish-load')
      this.#stopLoading()
      await applyPermissions(this, page)
    } catch {
      // The window was closed in the meantime.
    }
  }

  loadURL(url: string) {
    this.#startLoading(url)
    return this.#goTo(url)
  }

  async #goTo(url: string) {
    try {
      const page = await this.#opened
      await this.#send({ channel: RELEASE, args: [] })
      // If the addresses differ at most in their hash, Chromium loads nothing: reload the page.
      const isSameDocument = withoutHash(page.url()) === withoutHash(url)
      if (page.url() !== url) await page.goto(url)
      if (isSameDocument) await page.reload()
    } catch (error) {
      if (this.#destroyed) return
      this.emit('did-fail-load', {}, -2, String(error), url, true)
      this.#stopLoading()
      throw error
    }
  }

  /** Reloads the page. A crashed page is replaced, as Playwright can't use it any more. */
  reload() {
    const old = this.#page
    const url = this.getURL()
    if (this.#crashed) {
      this.#crashed = false
      this.#opened = this.#begin()
      void this.#opened.then(() => old?.close()).catch(() => null)
    }
    this.loadURL(url).catch(() => null)
  }
  isCrashed = () => this.#crashed

  /** As in Electron, the message is lost if the page doesn't listen yet. */
  send(channel: string, ...args: unknown[]) {
    void this.#send({ channel, args: structuredClone(args) })
  }

  setWindowOpenHandler(handler: (details: HandlerDetails) => WindowOpenHandlerResponse) {
    this.#judgeWindow = handler
  }

  async capturePage() {
    const page = await this.#opened
    return pictureOf(await page.screenshot())
  }

  async #edit(command: string) {
    const page = await this.#opened
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Input.dispatchKeyEvent', { type: 'keyDown', commands: [command] })
    // Fails if the page has been closed in the meantime.
    await devtools.detach().catch(() => undefined)
  }
  cut = () => void this.#edit('cut')
  copy = () => void this.#edit('copy')
  paste = () => void this.#edit('paste')
  selectAll = () => void this.#edit('selectAll')

  getURL = () => this.#page?.url() ?? ''
  // The stand-in has no zoom.
  setZoomFactor = () => undefined
  setVisualZoomLevelLimits = () => Promise.resolve()
}
