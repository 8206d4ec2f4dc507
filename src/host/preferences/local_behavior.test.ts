/*
 * Tests the local settings against a session and a file that exist only in memory. The file keeps
 * one text for all persons, so switching the person shows whose settings are read.
 */
import { expect, test } from 'vitest'
import { createLocalBehavior } from './local_behavior'

test('local settings saved by an older client are still read', () => {
  // `closeToTray` and `speakStart` differ from their defaults (true and 08:00), so falling back to
  // the defaults would fail the test.
  const stored =
    '{"A":{"closeToTray":false,"speakHoursEnabled":true,"speakStart":"09:00","speakEnd":"18:30"}}'
  const session = { state: () => ({ me: { person_no: 'A', roles: [] } }) }
  const file = { read: () => stored, write: () => undefined }
  expect(createLocalBehavior(session, { file, now: Date.now }).prefs()).toMatchObject({
    closeToTray: false,
    speakHoursEnabled: true,
    speakStart: '09:00',
    speakEnd: '18:30',
  })
})

test('local settings are saved per person, and invalid ones are refused', async () => {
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
  // The input names one setting, and the others keep their values.
  expect(await local.setPrefs({ closeToTray: false })).toMatchObject({
    closeToTray: false,
    speakStart: '08:00',
    status: '全天播报',
  })
  expect(await local.setPrefs({ closeToTray: null })).toBeNull()
  person = 'B'
  // B has saved nothing and gets the default, not A's false.
  expect(local.prefs().closeToTray).toBe(true)
  person = null
  // Without a person nothing is written, so A's false is still there afterwards.
  expect([await local.setPrefs({ closeToTray: false }), await local.reset()]).toEqual([null, false])
  person = 'A'
  expect(local.prefs().closeToTray).toBe(false)
  expect([await local.reset(), local.prefs().closeToTray]).toEqual([true, true])
})
