import type { App } from 'electron'
import type { Marker } from '../base/marker'

/** Starts the client hidden in the tray. */
export const HIDDEN_ARG = '--hidden'

export interface LoginItemDeps {
  readonly app: Pick<App, 'isPackaged' | 'getLoginItemSettings' | 'setLoginItemSettings'>
  /** The name under which the system keeps the item: the same in every version. */
  readonly name: string
  /** The path of the client's own program. */
  readonly program: string
  /** Remembers that start at login was switched on once. */
  readonly switchedOnOnce: Marker
}

/** Start at login. */
export function createLoginItem({ app, name, program, switchedOnOnce }: LoginItemDeps) {
  const item = { name, args: [HIDDEN_ARG] }
  // Without quotes the shell looks for a program that ends at the first blank.
  const known = { ...item, path: `"${program}"` }

  function isAutoLaunch() {
    // Only Windows tells the second: its Task Manager can switch an item off and keep it.
    const { openAtLogin, executableWillLaunchAtLogin = true } = app.getLoginItemSettings(known)
    return openAtLogin && executableWillLaunchAtLogin
  }

  function setAutoLaunch(on: boolean) {
    if (app.isPackaged) app.setLoginItemSettings({ ...item, openAtLogin: on })
    return isAutoLaunch()
  }

  return Object.freeze({
    isAutoLaunch,
    setAutoLaunch,
    /** On by default, but only once: whoever switches it off keeps it off. */
    applyAutoLaunchDefault() {
      if (!app.isPackaged || switchedOnOnce.exists()) return
      setAutoLaunch(true)
      switchedOnOnce.write()
    },
  })
}

export type LoginItem = ReturnType<typeof createLoginItem>
