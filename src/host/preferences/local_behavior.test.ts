import { expect, test } from 'vitest'
import { createLocalBehavior } from './local_behavior'

test('local behaviour follows the person and refuses what it does not understand', () => {
  let person: string | null = 'A'
  const session = {
    state: () => ({ me: person === null ? null : { person_no: person, roles: [] } }),
  }
  let stored: string | null = null
  const file = {
    read: () => stored,
    write: (text: string) => {
      stored = text
    },
  }
  const local = createLocalBehavior(session, { file, now: Date.now })
  expect(local.setPrefs({ closeToTray: false })).toMatchObject({
    closeToTray: false,
    speakStart: '08:00',
    status: '全天播报',
  })
  expect(local.setPrefs({ closeToTray: null })).toBeNull()
  person = 'B'
  expect(local.prefs().closeToTray).toBe(true)
  person = null
  expect([local.setPrefs({ closeToTray: false }), local.reset()]).toEqual([null, false])
  person = 'A'
  expect(local.prefs().closeToTray).toBe(false)
  expect([local.reset(), local.prefs().closeToTray]).toEqual([true, true])
})
