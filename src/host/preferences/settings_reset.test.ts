/*
 * Tests the reset with a changeable person and with made-up replies from the service. Each local
 * reset adds its name to a shared list, so the list's length shows how many have really run.
 */
import { expect, test } from 'vitest'
import { createSettingsReset } from './settings_reset'

test('local settings are reset even if the service fails, but not if the person changes meanwhile', async () => {
  let person: string | null = 'A'
  const reset: string[] = []
  const run = (request: () => Promise<{ ok: boolean; status: number }>) =>
    createSettingsReset({
      identity: () => person,
      loggedIn: () => person !== null,
      request,
      // `push` returns the new length, so this is true when a person is signed in. Without one it
      // is false and nothing is added.
      resetPopupVoice: async () => person !== null && reset.push('voice') > 0,
      resetQuiet: async () => person !== null && reset.push('focus') > 0,
      resetLocalBehavior: async () => person !== null && reset.push('local') > 0,
    })()
  const respondWith = (ok: boolean, status: number) => () => Promise.resolve({ ok, status })

  expect(await run(respondWith(true, 200))).toEqual({ ok: true, local: true, server: 'ok' })
  // A 404 counts as a service without this function and doesn't spoil the result, unlike the 500
  // below.
  expect(await run(respondWith(false, 404))).toEqual({
    ok: true,
    local: true,
    server: 'unavailable',
  })
  expect(await run(respondWith(false, 500))).toEqual({ ok: false, local: true, server: 'failed' })
  expect(await run(() => Promise.reject(new Error('gone')))).toMatchObject({ server: 'failed' })
  // Four runs with three local resets each.
  expect(reset).toHaveLength(12)

  // The person changes while the request is under way.
  const respondAfterSwitch = () => {
    person = 'B'
    return Promise.resolve({ ok: true, status: 200 })
  }
  expect(await run(respondAfterSwitch)).toEqual({ ok: false, local: false, server: 'ok' })
  person = null
  // The identity is null before and after, so the comparison passes. The local resets do run, but
  // each returns false.
  expect(await run(respondWith(true, 200))).toEqual({ ok: false, local: false, server: 'skipped' })
  expect(reset).toHaveLength(12)
})
