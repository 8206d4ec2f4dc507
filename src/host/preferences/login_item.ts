import type { App } from 'electron'
import type { Marker } from '../base/marker'

/** Starts the client hidden in the tray if the person is logged in to the service. */
export const HIDDEN_ARG = '--hidden'

export interface LoginItemDeps {
  readonly app: Pick<App, 'isPackaged' | 'getLoginItemSettings' | 'setLoginItemSettings'>
  /** The name of the login item in the system. It must be the same in every version. */
  readonly name: string
  /** The path of the client's executable. */
  readonly program: string
  /** Stores that the login item was enabled by default, which happens only once. */
  readonly switchedOnOnce: Marker
}

/** Controls whether the client starts when the user logs in to the computer. */
export function createLoginItem({ app, name, program, switchedOnOnce }: LoginItemDeps) {
  const item = { name, args: [HIDDEN_ARG] }
  // Electron parses this path as a command line, so a path with spaces needs quotes.
  const query = { ...item, path: `"${program}"` }

  function isAutoLaunch() {
    // The second field exists only on Windows, where Task Manager can disable an existing item.
    const { openAtLogin, executableWillLaunchAtLogin = true } = app.getLoginItemSettings(query)
    return openAtLogin && executableWillLaunchAtLogin
  }

  function setAutoLaunch(on: boolean) {
    if (app.isPackaged) app.setLoginItemSettings({ ...item, openAtLogin: on })
    return isAutoLaunch()
  }

  return Object.freeze({
    isAutoLaunch,
    setAutoLaunch,
    /** Enables start at login on the first run only: once disabled by the user, it stays off. */
    applyAutoLaunchDefault() {
      if (!app.isPackaged || switchedOnOnce.exists()) return
      setAutoLaunch(true)
      switchedOnOnce.write()
    },
  })
}

export type LoginItem = ReturnType<typeof createLoginItem>
