import { expect, test } from 'vitest'
import { createExpiryWatch } from './expiry_watch'

const MINUTE = 60_000

test('the login expiry warning is shown once per login, when 15 minutes or less are left', () => {
  const warned: number[] = []
  let now = 0
  let expiry: number | null = 20 * MINUTE
  const watch = createExpiryWatch({
    now: () => now,
    expiresAt: () => expiry,
    warn: (minutes) => warned.push(minutes),
  })
  const checkAt = (minute: number) => {
    now = minute * MINUTE
    watch.check()
  }

  checkAt(0)
  checkAt(5)
  checkAt(6)
  expect(warned).toEqual([15])

  expiry = null
  checkAt(7)
  expiry = 7.5 * MINUTE
  checkAt(7)
  checkAt(8)
  expect(warned).toEqual([15, 1])
})
