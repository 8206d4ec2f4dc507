/**
 * Stands in for the module `electron` in the host, using Node and an installed Chromium. It has
 * only the calls that the host makes. Importing it starts nothing.
 */
import type { Known } from './real'
import type { Tray } from './tray'
import type { WebContents } from './web_contents'
import type { BrowserWindow } from './window'

export { app } from './app'
export { dialog } from './dialog'
export { nativeImage } from './image'
export { ipcMain } from './ipc'
export { safeStorage } from './keystore'
export { Menu } from './menu'
export { net } from './net'
export { shell } from './open_external'
export { powerMonitor } from './power'
export { screen } from './screen'
export { session } from './session'
export { Tray } from './tray'
export { BrowserWindow } from './window'

export type Checked = [
  Known<BrowserWindow, Electron.BrowserWindow>,
  Known<WebContents, Electron.WebContents>,
  Known<Tray, Electron.Tray>,
]
