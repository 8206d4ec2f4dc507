/*
 * Tests the login item against a small imitation of Electron's `app`. `start` creates a new login
 * item each time, while the stored settings, the marker and the Task Manager switch are shared, so
 * a second call stands for the next run of the client.
 */
import type { LoginItemSettings, Settings } from 'electron'
import { expect, test } from 'vitest'
import { createLoginItem } from './login_item'

/**
 * The space in the folder name matters: an unquoted path would be read as `C:\Users\front`, which
 * isn't the program, and the item would count as disabled.
 */
const PROGRAM = 'C:\\Users\\front desk\\AppData\\Local\\Programs\\oa\\oa.exe'
/** Finds the program in a path as Electron does: an unquoted path ends at the first space. */
const programIn = (path: string) => /^"(.*)"$/.exec(path)?.[1] ?? path.split(' ')[0]

function setUp({ isPackaged = true } = {}) {
  let stored: Settings = {}
  // Task Manager's switch is separate from `openAtLogin`, which stays true when the item is
  // disabled there.
  let allowed = true
  let marked = false
  const start = () =>
    createLoginItem({
      app: {
        isPackaged,
        getLoginItemSettings: ({ path = PROGRAM } = {}) =>
          ({
            openAtLogin: stored.openAtLogin ?? false,
            executableWillLaunchAtLogin: allowed && programIn(path) === PROGRAM,
          }) as LoginItemSettings,
        setLoginItemSettings: (settings) => void (stored = settings),
      },
      name: 'example.client',
      program: PROGRAM,
      switchedOnOnce: { exists: () => marked, write: () => void (marked = true) },
    })
  return { start, stored: () => stored, switchOffInTaskManager: () => (allowed = false) }
}

test('start at login is enabled on the first run, and stays disabled once the user has disabled it', () => {
  const { start, stored, switchOffInTaskManager } = setUp()
  const first = start()
  first.applyAutoLaunchDefault()
  expect(first.isAutoLaunch()).toBe(true)
  expect(stored()).toEqual({ name: 'example.client', args: ['--hidden'], openAtLogin: true })

  expect(first.setAutoLaunch(false)).toBe(false)
  // The marker exists by now, so applying the default again must not undo the user's choice.
  const next = start()
  next.applyAutoLaunchDefault()
  expect(next.isAutoLaunch()).toBe(false)

  next.setAutoLaunch(true)
  switchOffInTaskManager()
  expect(next.isAutoLaunch()).toBe(false)
})

test('a client that is not packaged does not change the login item', () => {
  const { start, stored } = setUp({ isPackaged: false })
  start().applyAutoLaunchDefault()
  start().setAutoLaunch(true)
  expect(stored()).toEqual({})
})
