/*
 * Stands in for Electron's `app`: an event emitter joined with a set of calls. The first
 * `whenReady` opens the tray window and then emits `ready`; later calls share its promise.
 * Quitting passes `before-quit`, the closing of the windows and `will-quit`, each of which can
 * stop it, before `exit` ends the browser and the process.
 */
import type { App, LoginItemSettings } from 'electron'
import { EventEmitter } from 'node:events'
import { stopBrowser } from './browser'
import { isPrevented } from './events'
import { folderOf, name, version } from './folders'
import type { PartOf } from './real'
import { holdSingleStart } from './single_start'
import { openTrayWindow } from './tray_window'
import { BrowserWindow, lastClosed } from './window'

let ready: Promise<void> | null = null
let ending = false
let loginItem = false

async function start() {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => app.quit())
  try {
    await openTrayWindow(() => app.quit())
  } catch (error) {
    // Whoever quits a client that is still starting is told of no failure.
    if (ending) return new Promise<void>(() => undefined)
    throw error
  }
  app.emit('ready', {}, {})
}

const calls = {
  name,
  isPackaged: false,
  getVersion: () => version,
  getPath: folderOf,
  setAppUserModelId: () => undefined,

  requestSingleInstanceLock: () =>
    holdSingleStart(folderOf('userData'), (argv, folder) =>
      app.emit('second-instance', {}, argv, folder, null),
    ),

  /** Only here does Chromium start. */
  whenReady: () => (ready ??= start()),

  getLoginItemSettings: () => ({ openAtLogin: loginItem }) as LoginItemSettings,
  setLoginItemSettings: ({ openAtLogin = false }) => void (loginItem = openAtLogin),

  quit() {
    if (ending || isPrevented(app, 'before-quit')) return
    for (const window of BrowserWindow.getAllWindows()) window.close()
    // A window that is still listed here has not closed, so quitting ends and the client runs on.
    if (BrowserWindow.getAllWindows().length > 0 || isPrevented(app, 'will-quit')) return
    app.exit()
  },
  exit(code = 0) {
    // Set before the browser stops, so that a start which fails because of that stays silent in
    // `start`.
    ending = true
    void stopBrowser()
      .catch(() => null)
      .then(() => process.exit(code))
  },
} satisfies PartOf<App>

export const app = Object.assign(new EventEmitter(), calls)

lastClosed.on('closed', () => {
  // `emit` returns false when nobody listens; only then does the last closed window quit the
  // client.
  if (!app.emit('window-all-closed')) app.quit()
})
