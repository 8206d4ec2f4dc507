/*
 * Checks when a poll reloads the screens, using a scripted list of revisions, fake timers and two
 * counters. Each read takes the next revision from the list, and null, a failed load, once it is
 * empty.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { systemTimers } from '../../../core/tools/timers'
import { createDataRevision } from './data_revision'

const MINUTE = 60_000
let refreshCount = 0
let requestCount = 0
let revisions: (string | null)[] = []

beforeEach(() => {
  vi.useFakeTimers()
  refreshCount = 0
  requestCount = 0
})
afterEach(() => {
  vi.useRealTimers()
})

const create = () =>
  createDataRevision({
    read() {
      requestCount += 1
      return Promise.resolve(revisions.shift() ?? null)
    },
    refresh: () => (refreshCount += 1),
    // With 0.5 the delayed reload is due after floor(0.5 * 90,001) = 45,000 ms.
    now: () => Date.now(),
    random: () => 0.5,
    timers: systemTimers,
  })

test('a changed data revision reloads the screens once, after a delay without further requests', async () => {
  const { poll } = create()
  revisions = ['a', 'a', 'b', 'c']
  await poll()
  await poll()
  expect(refreshCount).toBe(0)

  // Both polls send a request before either has an answer. 'b' starts the delay, 'c' is then
  // dropped, and the poll after them requests nothing.
  await Promise.all([poll(), poll()])
  await poll()
  expect([requestCount, refreshCount]).toEqual([4, 0])

  vi.advanceTimersByTime(90_000)
  expect(refreshCount).toBe(1)
})

test('the screens reload after 15 minutes with the same data revision, and at every poll that fails to load the revision', async () => {
  const { poll } = create()
  revisions = ['a', 'a', 'a', null, null]
  await poll()
  // Exactly 15 minutes are enough, and that reload restarts the period, so the next 'a' doesn't
  // reload.
  vi.advanceTimersByTime(15 * MINUTE)
  await poll()
  await poll()
  expect(refreshCount).toBe(1)

  await poll()
  await poll()
  expect(refreshCount).toBe(3)
})

test('after a change of person, late responses and delayed reloads are dropped', async () => {
  const { poll, reset } = create()
  revisions = ['a', 'b', null]
  await poll()
  await poll()
  reset()
  vi.advanceTimersByTime(90_000)

  const late = poll()
  reset()
  await late
  expect(refreshCount).toBe(0)
})
