import { EventEmitter } from 'node:events'
import { trayEvents } from './tray_window'

/** Emits an event when the screen is locked or unlocked with the switch in the tray window. */
export const powerMonitor = new EventEmitter()

trayEvents.on('lock', (locked: boolean) =>
  powerMonitor.emit(locked ? 'lock-screen' : 'unlock-screen'),
)
