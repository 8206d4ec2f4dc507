/**
 * The Chromium whose windows stand for the desktop shell's. It starts with the tray's window,
 * which stays to the end: the others may all be closed.
 */
import { mkdirSync, rmSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { chromium } from 'playwright-core'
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

const portNote = (profile: string) => join(profile, 'DevToolsActivePort')

/** Chromium notes the port only where it chose one itself, on a busy machine after its first window. */
async function chosenPort(profile: string) {
  for (;;) {
    const [port] = (await readFile(portNote(profile), 'utf8').catch(() => '')).split('\n')
    if (port) return port
    await wait(20)
  }
}

async function tellWhereToLook(profile: string) {
  const port = Number(process.env.OA_DEVTOOLS_PORT) || (await chosenPort(profile))
  if (!hasDisplay) console.log('[desktop] There is no display: the windows are drawn without one.')
  console.log(`[desktop] See and drive the windows through DevTools at http://127.0.0.1:${port}`)
  console.log(`[desktop] (in another Chromium: chrome://inspect, "Configure…", 127.0.0.1:${port})`)
}

async function start() {
  const executablePath = findBrowser()
  if (executablePath === null) throw new Error('Chromium is missing; `npm start` installs it')
  const profile = join(folderOf('userData'), 'browser')
  mkdirSync(profile, { recursive: true })
  rmSync(portNote(profile), { force: true })
  const context = await chromium.launchPersistentContext(profile, {
    executablePath,
    headless: !hasDisplay,
    viewport: null,
    ignoreDefaultArgs: ['about:blank', '--enable-automation', '--hide-scrollbars'],
    args: switches(),
    env: { ...process.env, LANGUAGE: 'zh_CN' },
    // The host ends the browser itself, after its own farewell.
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
  })
  const [tray] = context.pages()
  if (!tray) throw new Error('Chromium opened no window')
  if (process.env.OA_DEVTOOLS_PORT || !hasDisplay) await tellWhereToLook(profile)
  return { context, tray }
}

let browser: ReturnType<typeof start> | null = null

/** Starts Chromium when it is first needed. */
export const useBrowser = () => (browser ??= start())

export async function stopBrowser() {
  if (browser === null) return
  const started = await browser.catch(() => null)
  await started?.context.close()
}

let lastOpened: Promise<unknown> = Promise.resolve()

/** Opens one window after another: only so is it known which page belongs to whom. */
export function openWindow({ width, height }: { width: number; height: number }): Promise<Page> {
  const opened = lastOpened.then(async () => {
    const { context, tray } = await useBrowser()
    // Without "noopener" the windows would share one thread, and a busy one stop the others.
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

/** The person's own browser. Its address bar takes two more pages: where nobody sees it, there is none. */
export const openTab = async () =>
  hasDisplay ? (await useBrowser()).context.newPage() : openWindow({ width: 1280, height: 900 })
