/**
 * Starts the built client with the service stand-in and an empty data folder, and gives access to
 * its windows, tray and browser tabs. `stop` fails if the host or a page has printed a warning or
 * error that the test didn't expect.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright-core'
import type { Page } from 'playwright-core'
import { expect, test as plainTest, vi } from 'vitest'
import type { Person } from '../dev/service/data/people'
import { tdAddress } from '../src/renderer/routes/addresses'
import { columns, placeOf } from '../src/renderer/routes/catalog'
import type { ScreenName } from '../src/renderer/routes/catalog'
import { startService } from './service'
import { trayIn } from './tray'

const CLIENT = fileURLToPath(new URL('../dist/standin/main.js', import.meta.url))
/** Timeout and polling interval of waits. Generous, as the machine may be busy. */
export const TIMEOUT_MS = { timeout: 90_000, interval: 50 }

type WindowName = 'main' | 'ai_window' | 'popup'

/**
 * Calls `find` repeatedly until it returns a truthy value, and returns that value. `what` describes
 * the value in the error after a timeout.
 */
export const until = <T>(what: string, find: () => T | Promise<T>) =>
  vi.waitFor(async () => {
    const found = await find()
    return found
      ? (found as Exclude<T, null | undefined | false>)
      : expect.fail(`waited for ${what}`)
  }, TIMEOUT_MS)

/** Returns a time zone in which it is noon now, as the client reads nothing aloud at night. */
function noonZone() {
  const west = new Date().getUTCHours() - 12
  return west === 0 ? 'Etc/GMT' : `Etc/GMT${west > 0 ? '+' : ''}${String(west)}`
}

function startProcess(env: Readonly<Record<string, string>>, args: readonly string[]) {
  const child = spawn(process.execPath, [CLIENT, ...args], { env: { ...process.env, ...env } })
  const ended = once(child, 'exit')
  // Kills the client if the test process exits without stopping it.
  const end = () => child.kill()
  process.once('exit', end)
  child.once('exit', () => process.off('exit', end))
  child.stdout.setEncoding('utf8')
  child.stderr.setEncoding('utf8')
  return { child, ended }
}

/** Connects to the windows of a running client. */
async function connectToWindows(address: string) {
  const browser = await chromium.connectOverCDP(address)
  const [context] = browser.contexts()
  if (!context) throw new Error('the client has no windows')
  // Without a listener, Playwright accepts each beforeunload dialog before the host has decided
  // whether the window may close.
  context.on('dialog', () => undefined)
  context.setDefaultTimeout(TIMEOUT_MS.timeout)
  const windowOf = (name: string) =>
    context.pages().find((page) => page.url().includes(`/${name}.html`))

  return {
    tray: trayIn(
      await until('the tray', () =>
        context.pages().find((page) => page.url() === 'data:text/html,'),
      ),
    ),
    window: (name: WindowName) => until(`the window ${name}`, () => windowOf(name)),
    hasWindow: (name: WindowName) => windowOf(name) !== undefined,
    /** A browser tab outside the client, found by a part of its address. */
    tab: (part: string) =>
      until(`a tab with ${part}`, () =>
        context.pages().find((page) => page.url().startsWith('http') && page.url().includes(part)),
      ),
    detach: () => browser.close(),
  }
}

const screens = columns.flatMap(({ hidden, tabs }) =>
  tabs.map((tab) => ({ ...tab, isHidden: hidden === true || tab.hidden === true })),
)
const entryOf = (screen: ScreenName) =>
  screens.find((each) => each.screen === screen) ?? expect.fail(screen)

async function windowState(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  const { bounds } = await devtools.send('Browser.getWindowForTarget')
  await devtools.detach()
  return bounds.windowState
}

const envOf = (dataFolder: string, servicePort: number) => ({
  OA_DATA_DIR: dataFolder,
  OA_DEVTOOLS_PORT: '0',
  OA_SERVICE_PORT: String(servicePort),
  TZ: noonZone(),
  DISPLAY: '',
  WAYLAND_DISPLAY: '',
})

export async function openClient() {
  const service = await startService()
  const dataFolder = await mkdtemp(join(tmpdir(), 'oa-test-'))
  const env = envOf(dataFolder, service.port)
  let output = ''
  let warnings: string[] = []

  async function start(...args: string[]) {
    const { child, ended } = startProcess(env, args)
    let stdout = ''
    child.stdout.on('data', (text: string) => {
      stdout += text
      output += text
    })
    child.stderr.on('data', (text: string) => {
      output += text
      warnings.push(text)
    })
    const address = await Promise.race([
      until('the client to start', () => /http:\/\/127\.0\.0\.1:\d+/.exec(stdout)?.[0]).catch(() =>
        expect.fail(`the client opened no window: ${output}`),
      ),
      ended.then(() => expect.fail(`the client ended at once: ${output}`)),
    ])
    return { ...(await connectToWindows(address)), child, ended }
  }

  let running = await start()

  async function end() {
    running.child.kill()
    await running.ended
    await running.detach()
  }

  const client = {
    service,
    dataFolder,
    /** Everything that the host and the pages have printed. */
    output: () => output,
    tray: () => running.tray,
    window: (name: WindowName) => running.window(name),
    hasWindow: (name: WindowName) => running.hasWindow(name),
    tab: (part: string) => running.tab(part),

    isShown: async (page: Page) => (await windowState(page)) !== 'minimized',
    /** Closes a window like its close button: the page or the host can keep the window open. */
    async closeWindow(page: Page) {
      // A new window appears once its page has loaded, even if it was closed before.
      await until('the window to show', () => client.isShown(page))
      // Chromium fires beforeunload only after a user gesture, and `evaluate` counts as one.
      await page.evaluate(() => undefined)
      const devtools = await page.context().newCDPSession(page)
      await devtools.send('Page.close')
    },

    /** Crashes the renderer process of a page. */
    async crashPage(page: Page) {
      const devtools = await page.context().newCDPSession(page)
      const died = page.waitForEvent('crash')
      devtools.send('Page.crash').catch(() => null)
      await died
    },

    /** Logs in as one of the sample users, through the browser. */
    async login(person: Person['name']) {
      const main = await running.window('main')
      await main.getByRole('button', { name: '登录', exact: true }).click()
      const tab = await running.tab('/sso/login')
      await tab.getByRole('button', { name: person }).click()
      await main.getByText(person).first().waitFor()
      return main
    },

    /** Opens a screen. The first screen that the catalog marks as hidden also reloads the page. */
    async openScreen(screen: ScreenName) {
      const main = await running.window('main')
      // After a login the client may still switch to the home page, until the user presses a key.
      await main.getByRole('heading', { level: 1 }).first().waitFor()
      await main.keyboard.press('Shift')
      const { title, isHidden } = entryOf(screen)
      const reloads = await main.evaluate((isHidden) => {
        if (!isHidden || localStorage.getItem('oa_all_screens') === '1') return false
        localStorage.setItem('oa_all_screens', '1')
        location.reload()
        return true
      }, isHidden)
      // Until the page has reloaded, the client redirects from hidden screens to visible ones.
      if (reloads) await main.waitForEvent('load')
      await main.evaluate(
        (address) => {
          location.hash = address
        },
        tdAddress(placeOf(screen)),
      )
      await main.getByRole('heading', { level: 1, name: title }).waitFor()
      return main
    },

    /** Clears all faults and waits until the held responses have arrived. */
    async releaseResponses() {
      const main = await running.window('main')
      await service.clearFaults()
      // This request is sent last, so its response arrives after the held ones.
      await main.evaluate(() => mv.api({ method: 'GET', path: '/api/hub/inbox' }))
    },

    /** Views the client as somebody with this role and company. Works only for administrators. */
    async viewAs(role: '老板' | '运营', company = '') {
      const main = await running.window('main')
      await main.getByRole('button', { name: '账号菜单' }).click()
      await main.getByRole('button', { name: '切换视角' }).click()
      const reloaded = main.waitForEvent('load')
      const choice = main.getByRole('dialog').getByRole('listitem').filter({ hasText: company })
      await choice.getByRole('button', { name: role }).first().click()
      await reloaded
      await main.getByText('只读 · 全程留日志').waitFor()
    },

    /** Saves a screenshot of each window. */
    async takeScreenshots(folder: string) {
      for (const name of ['main', 'ai_window', 'popup'] as const) {
        if (!running.hasWindow(name)) continue
        const page = await running.window(name)
        await page
          .screenshot({ path: join(folder, `${name}.png`), timeout: 5000 })
          .catch(() => null)
      }
    },

    /** Waits for the message that a file with this name was saved, and returns the file's text. */
    async download(name: RegExp) {
      const main = await running.window('main')
      const message = await main.getByText(new RegExp(`见「下载」里的 ${name.source}`)).innerText()
      return readFile(
        join(dataFolder, 'downloads', message.split('见「下载」里的 ')[1] ?? ''),
        'utf8',
      )
    },

    async logout() {
      const main = await running.window('main')
      await main.getByRole('button', { name: '账号菜单' }).click()
      await main.getByRole('button', { name: '退出登录' }).click()
      await main.getByRole('button', { name: '登录', exact: true }).waitFor()
    },

    end,
    /** Restarts the client with the same data folder. */
    async restart(...args: string[]) {
      await end()
      running = await start(...args)
    },
    /** Starts the client while it is running, and returns the exit code of the new process. */
    async startSecondInstance() {
      const [status] = (await startProcess(env, []).ended) as [number | null]
      return status
    },
    /** Resolves when the client has exited. */
    ended: () => running.ended,

    /** Waits for a warning or error that the test provokes, which then doesn't fail the test. */
    async expectWarning(pattern: RegExp) {
      await until(`the warning ${String(pattern)}`, () =>
        warnings.some((text) => pattern.test(text)),
      )
      warnings = warnings.filter((text) => !pattern.test(text))
    },
    async stop() {
      await end()
      service.stop()
      await rm(dataFolder, { recursive: true, force: true, maxRetries: 5 })
      expect(warnings.join('')).toBe('')
    },
  }
  return client
}

export type Client = Awaited<ReturnType<typeof openClient>>

const SCREENSHOTS = fileURLToPath(new URL('../.data/failed', import.meta.url))

/** A test with its own client. If it fails, screenshots are saved in `.data/failed`. */
export const test = plainTest.extend<{ client: Client }>({
  client: async ({ task }, use) => {
    const client = await openClient()
    await use(client)
    if (task.result?.state === 'fail') await client.takeScreenshots(join(SCREENSHOTS, task.name))
    await client.stop()
  },
})
