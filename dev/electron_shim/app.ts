import type { App, LoginItemSettings } from 'electron'
import { EventEmitter } from 'node:events'
import { stopBrowser } from './browser'
import { prepareDrawingApp } from './drawing_app'
import { isPrevented } from './events'
import { folderOf, moveFolder, name, version } from './folders'
import type { PartOf } from './real'
import { holdSingleInstance } from './single_instance'
import { openTrayWindow } from './tray_window'
import { BrowserWindow, windowEvents } from './window'

let ready: Promise<void> | null = null
/** Set while quitting closes the windows. A window that stays open cancels the quitting. */
let quitting = false
/** Set once the client is exiting, which can't be cancelled any more. */
let ending = false
let loginItem = false

/** The program in a command line: the part in quotes, or else everything up to the first blank. */
const programIn = (command: string) => /^"(.*?)"/.exec(command)?.[1] ?? command.split(' ')[0]

async function start() {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => app.quit())
  try {
    await openTrayWindow(() => app.quit())
  } catch (error) {
    // The user quit while the client was starting, which is no error.
    if (ending) return new Promise<void>(() => undefined)
    throw error
  }
  prepareDrawingApp()
  app.emit('ready', {}, {})
}

function finishQuitting() {
  if (isPrevented(app, 'will-quit')) quitting = false
  else app.exit()
}

const calls = {
  name,
  isPackaged: false,
  getVersion: () => version,
  getPath: folderOf,
  setPath: moveFolder,
  setAppUserModelId: () => undefined,

  requestSingleInstanceLock: () =>
    holdSingleInstance(folderOf('userData'), (argv, folder) =>
      app.emit('second-instance', {}, argv, folder, null),
    ),

  /** Starts Chromium. */
  whenReady: () => (ready ??= start()),

  getLoginItemSettings: ({ path = process.execPath } = {}) =>
    ({
      openAtLogin: loginItem,
      executableWillLaunchAtLogin: loginItem && programIn(path) === process.execPath,
    }) as LoginItemSettings,
  setLoginItemSettings: ({ openAtLogin = false }) => void (loginItem = openAtLogin),

  quit() {
    if (ending || quitting || isPrevented(app, 'before-quit')) return
    quitting = true
    const windows = BrowserWindow.getAllWindows()
    if (windows.length === 0) finishQuitting()
    for (const window of windows) window.close()
  },
  exit(code = 0) {
    ending = true
    void stopBrowser()
      .catch(() => null)
      .then(() => process.exit(code))
  },
} satisfies PartOf<App>

export const app = Object.assign(new EventEmitter(), calls)

windowEvents.on('stayed', () => void (quitting = false))
windowEvents.on('all-closed', () => {
  if (quitting) finishQuitting()
  else if (!app.emit('window-all-closed')) app.quit()
})
