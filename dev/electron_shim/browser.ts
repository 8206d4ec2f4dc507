/**
 * The Chromium whose windows stand in for Electron's. It starts with the tray window, which stays
 * open to the end, as all other windows may be closed.
 */
import { mkdirSync, rmSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { chromium, errors } from 'playwright-core'
import type { Page } from 'playwright-core'
import { findBrowser } from '../setup.js'
import { folderOf } from './folders'
import { serviceSwitch } from './service_place'

const hasDisplay =
  process.platform !== 'linux' || Boolean(process.env.DISPLAY ?? process.env.WAYLAND_DISPLAY)

function switches() {
  const port = process.env.OA_DEVTOOLS_PORT ?? (hasDisplay ? null : '0')
  return [
    '--app=data:text/html,',
    '--test-type',
    '--allow-file-access-from-files',
    '--autoplay-policy=no-user-gesture-required',
    serviceSwitch,
    ...(port === null ? [] : [`--remote-debugging-port=${port}`]),
    ...(hasDisplay ? [] : ['--screen-info={1920x1080}']),
  ]
}

/** After this time, Chromium is launched once more. A launch takes a second or two. */
const FIRST_LAUNCH_MS = 20_000

const portFile = (profile: string) => join(profile, 'DevToolsActivePort')

/**
 * Chromium writes this file only if it picked the port itself, sometimes after its first window.
 */
async function chosenPort(profile: string) {
  for (;;) {
    const [port] = (await readFile(portFile(profile), 'utf8').catch(() => '')).split('\n')
    if (port) return port
    await wait(20)
  }
}

async function printDevtoolsAddress(profile: string) {
  const port = Number(process.env.OA_DEVTOOLS_PORT) || (await chosenPort(profile))
  if (!hasDisplay)
    console.log('[desktop] No display found: the client runs without visible windows.')
  console.log(`[desktop] Open the windows in DevTools at http://127.0.0.1:${port}`)
  console.log(`[desktop] (in another Chromium: chrome://inspect, "Configure…", 127.0.0.1:${port})`)
}

function launch(profile: string, executablePath: string, timeout?: number) {
  // The port of an earlier launch would be taken for the new one.
  rmSync(portFile(profile), { force: true })
  return chromium.launchPersistentContext(profile, {
    executablePath,
    timeout,
    headless: !hasDisplay,
    viewport: null,
    ignoreDefaultArgs: ['about:blank', '--enable-automation', '--hide-scrollbars'],
    args: switches(),
    env: { ...process.env, LANGUAGE: 'zh_CN' },
    // The host closes the browser itself, after its own clean-up.
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
  })
}

async function start() {
  const executablePath = findBrowser()
  if (executablePath === null) throw new Error('Chromium is missing; `npm start` installs it')
  const profile = join(folderOf('userData'), 'browser')
  mkdirSync(profile, { recursive: true })
  // If the first page loads too early, Playwright misses its load event and waits until the timeout.
  const context = await launch(profile, executablePath, FIRST_LAUNCH_MS).catch((error: unknown) => {
    if (error instanceof errors.TimeoutError) return launch(profile, executablePath)
    throw error
  })
  const [tray] = context.pages()
  if (!tray) throw new Error('Chromium opened no window')
  if (process.env.OA_DEVTOOLS_PORT || !hasDisplay) await printDevtoolsAddress(profile)
  return { context, tray }
}

let browser: ReturnType<typeof start> | null = null

/** Starts Chromium on first use. */
export const useBrowser = () => (browser ??= start())

export async function stopBrowser() {
  if (browser === null) return
  const started = await browser.catch(() => null)
  await started?.context.close()
}

let lastOpened: Promise<unknown> = Promise.resolve()

/** Opens windows one at a time, so that each new page can be matched with its window. */
export function openWindow({ width, height }: { width: number; height: number }): Promise<Page> {
  const opened = lastOpened.then(async () => {
    const { context, tray } = await useBrowser()
    // Without "noopener" the windows would share one thread, and a busy one would block the others.
    const features = `popup,noopener,width=${width},height=${height}`
    const [page] = await Promise.all([
      context.waitForEvent('page', { predicate: async (each) => (await each.opener()) === tray }),
      tray.evaluate((wanted) => void window.open('about:blank', '_blank', wanted), features),
    ])
    return page
  })
  lastOpened = opened.catch(() => null)
  return opened
}

/**
 * Stands in for the user's default browser. Without a display it is a plain window, which starts
 * two pages fewer than a tab with its toolbar.
 */
export const openTab = async () =>
  hasDisplay ? (await useBrowser()).context.newPage() : openWindow({ width: 1280, height: 900 })
