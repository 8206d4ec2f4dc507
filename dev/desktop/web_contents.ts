import type { HandlerDetails, WindowOpenHandlerResponse } from 'electron'
import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { isPrevented } from './events'
import { folderOf } from './folders'
import { pictureOf } from './image'
import { answerPage } from './ipc'
import { ASK, HEAR, RELEASE } from './page_channel'
import type { Note } from './page_channel'
import type { PartOf } from './real'
import { applyPermissions } from './session'

let lastId = 0

/** The bridge is a module of its own; a page knows no modules before its scripts run. */
const asScript = (module: string) =>
  `(() => { const module = { exports: {} }, exports = module.exports\n${module}\n})()`

const withoutHash = (address: string) => address.split('#', 1)[0]

const fileOf = (address: string) => new URL(address).pathname.split('/').at(-1)

/** The page in a window. */
export class WebContents extends EventEmitter implements PartOf<Electron.WebContents> {
  readonly id = ++lastId
  readonly #opened: Promise<Page>
  #page: Page | null = null
  #destroyed = false
  #judgeWindow: (details: HandlerDetails) => WindowOpenHandlerResponse = () => ({ action: 'allow' })

  constructor(page: Promise<Page>, preload: string | undefined) {
    super()
    this.#opened = page.then(async (opened) => {
      this.#page = opened
      await this.#prepare(opened, preload)
      return opened
    })
    // Whoever waits for the page hears of a failure; nobody has to wait.
    this.#opened.catch(() => null)
    this.once('destroyed', () => (this.#destroyed = true))
  }

  async #prepare(page: Page, preload: string | undefined) {
    page.on('load', () => void this.#finishLoad(page))
    page.on('console', (message) => {
      if (['warning', 'error'].includes(message.type())) this.#report(message.text())
    })
    page.on('pageerror', (error) => this.#report(error.stack ?? String(error)))
    page.on('download', (download) => {
      const file = join(folderOf('downloads'), download.suggestedFilename())
      download.saveAs(file).then(
        () => console.log(`[desktop] saved ${file}`),
        () => console.log('[desktop] a file was saved by whoever drives the windows'),
      )
    })
    page.on('crash', () => this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 }))
    await page.exposeBinding(ASK, ({ frame }, kind: string, ...rest: unknown[]) => {
      // The page lives a moment longer than its window, and has nobody left to ask.
      if (this.#destroyed) return new Promise(() => undefined)
      if (kind !== 'invoke') return this.#note(kind as Note, String(rest[0]))
      const [channel, args] = rest as [string, unknown[]]
      return answerPage(this, frame.url(), channel, args)
    })
    if (preload) await page.addInitScript(asScript(readFileSync(preload, 'utf8')))
  }

  /** What a page complains of shows in the terminal. */
  #report(text: string) {
    if (!this.#destroyed) console.warn(`[${fileOf(this.getURL()) ?? ''}] ${text}`)
  }

  #note(note: Note, url: string) {
    const details = { url, isMainFrame: true, isSameDocument: note === 'moved' }
    if (note === 'opens') {
      const { action } = this.#judgeWindow({ url } as HandlerDetails)
      if (action === 'allow') throw new Error('The stand-in opens no windows for pages')
    } else {
      this.emit('did-start-navigation', details)
      if (note === 'leaves') this.#leave(details)
    }
  }

  /** A refused navigation has started all the same, and ends here. */
  #leave(details: { readonly url: string }) {
    if (isPrevented(this, 'will-navigate', details, details.url)) this.emit('did-stop-loading')
    else this.loadURL(details.url).catch(() => null)
  }

  async #finishLoad(page: Page) {
    try {
      // Asking a page for anything also lets it hold up its window's closing.
      const title = await page.title()
      this.emit('page-title-updated', {}, title, true)
      this.emit('did-finish-load')
      this.emit('did-stop-loading')
      await applyPermissions(this, page)
    } catch {
      // The window was closed meanwhile.
    }
  }

  async loadURL(url: string) {
    try {
      const page = await this.#opened
      await this.#tell(RELEASE, [])
      // Going to another hash of the page that is already there would load nothing.
      const isThere = withoutHash(page.url()) === withoutHash(url)
      if (page.url() !== url) await page.goto(url)
      if (isThere) await page.reload()
    } catch (error) {
      if (this.#destroyed) return
      this.emit('did-fail-load', {}, -2, String(error), url, true)
      this.emit('did-stop-loading')
      throw error
    }
  }

  async #tell(channel: string, args: unknown[]) {
    const message = { channel, args, hear: HEAR }
    await this.#page
      ?.evaluate(({ channel, args, hear }) => {
        const page = globalThis as unknown as Record<string, (...message: unknown[]) => void>
        page[hear]?.(channel, args)
      }, message)
      .catch(() => null)
  }

  /** Like the real one, it reaches only a page that already listens. */
  send(channel: string, ...args: unknown[]) {
    void this.#tell(channel, structuredClone(args))
  }

  setWindowOpenHandler(handler: (details: HandlerDetails) => WindowOpenHandlerResponse) {
    this.#judgeWindow = handler
  }

  async capturePage() {
    const page = await this.#opened
    return pictureOf(await page.screenshot())
  }

  getURL = () => this.#page?.url() ?? ''
  // Chromium's own zoom stays at 1.
  setZoomFactor = () => undefined
  setVisualZoomLevelLimits = () => Promise.resolve()
}
