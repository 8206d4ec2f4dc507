import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { systemTimers } from '../../../core/tools/timers'
import { createDataRevision } from './data_revision'

const MINUTE = 60_000
let refreshed = 0
let asked = 0
let answers: (string | null)[] = []

beforeEach(() => {
  vi.useFakeTimers()
  refreshed = 0
  asked = 0
})
afterEach(() => {
  vi.useRealTimers()
})

const create = () =>
  createDataRevision({
    read() {
      asked += 1
      return Promise.resolve(answers.shift() ?? null)
    },
    refresh: () => (refreshed += 1),
    now: () => Date.now(),
    random: () => 0.5,
    timers: systemTimers,
  })

test('a changed revision refreshes the screens once, after a delay without requests', async () => {
  const { poll } = create()
  answers = ['a', 'a', 'b', 'c']
  await poll()
  await poll()
  expect(refreshed).toBe(0)

  await Promise.all([poll(), poll()])
  await poll()
  expect([asked, refreshed]).toEqual([4, 0])

  vi.advanceTimersByTime(90_000)
  expect(refreshed).toBe(1)
})

test('an unchanged revision refreshes every 15 minutes, an unknown one at every poll', async () => {
  const { poll } = create()
  answers = ['a', 'a', 'a', null, null]
  await poll()
  vi.advanceTimersByTime(15 * MINUTE)
  await poll()
  await poll()
  expect(refreshed).toBe(1)

  await poll()
  await poll()
  expect(refreshed).toBe(3)
})

test('after a change of person, late responses and delayed refreshes are dropped', async () => {
  const { poll, reset } = create()
  answers = ['a', 'b', null]
  await poll()
  await poll()
  reset()
  vi.advanceTimersByTime(90_000)

  const late = poll()
  reset()
  await late
  expect(refreshed).toBe(0)
})
