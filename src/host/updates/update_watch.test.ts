/*
 * Drives the update watch with a fake clock, so that hours pass at once, and counts the checks it
 * starts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createUpdateWatch } from './update_watch'

const MINUTE = 60_000
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('updates are checked soon after startup, then every six hours, even if a check fails', () => {
  const check = vi.fn(() => Promise.reject(new Error('offline')))
  createUpdateWatch({ check, now: Date.now, warn: vi.fn() }).start()
  // One check comes from the startup delay, two from the interval at 6 and 12 hours.
  vi.advanceTimersByTime(12 * 60 * MINUTE)
  expect(check.mock.calls).toEqual([[false], [true], [true]])
})

test('when the service refuses an old client, updates are checked every ten minutes at most', () => {
  const check = vi.fn(() => Promise.resolve())
  const watch = createUpdateWatch({ check, now: Date.now, warn: vi.fn() })
  // Minutes 0 and 11 start a check. Minute 5 is too soon after 0, and 12 too soon after 11.
  for (const minute of [0, 5, 11, 12]) {
    vi.setSystemTime(minute * MINUTE)
    watch.upgradeRequired()
  }
  expect(check).toHaveBeenCalledTimes(2)
})
