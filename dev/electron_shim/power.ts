import { EventEmitter } from 'node:events'
import { trayActs } from './tray_window'

/** Tells of the switch in the tray's window that locks the screen. */
export const powerMonitor = new EventEmitter()

trayActs.on('lock', (locked: boolean) =>
  powerMonitor.emit(locked ? 'lock-screen' : 'unlock-screen'),
)
