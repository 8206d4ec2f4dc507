/*
 * Tests the batching and throttling of usage events with fake time, and the filtering of message
 * groups.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { systemTimers } from '../../../core/tools/timers'
import { createActiveWatcher, createUsageBatcher, messageOpen, tabView } from './usage'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test('usage events are sent in tens, or 15 seconds after the first, and a reset discards them', () => {
  const sizes: number[] = []
  const { track, flush, reset } = createUsageBatcher({
    send: (events) => sizes.push(events.length),
    timers: systemTimers,
  })
  const trackMany = (count: number) => {
    for (let at = 0; at < count; at += 1) track(tabView('OA-04-1'))
  }

  trackMany(10)
  expect(sizes).toEqual([10])

  trackMany(1)
  vi.advanceTimersByTime(10_000)
  trackMany(2)
  // The timer runs from the first event of the batch and isn't restarted by later ones: 10 + 5
  // seconds make 15, and all three events go out together.
  vi.advanceTimersByTime(5_000)
  expect(sizes).toEqual([10, 3])

  trackMany(2)
  reset()
  flush()
  vi.advanceTimersByTime(60_000)
  expect(sizes).toEqual([10, 3])
})

test('activity in the focused window is reported at most once in 30 minutes', () => {
  const { input } = createActiveWatcher()
  const minutes = Array.from({ length: 62 }, (_, minute) => minute)
  const reported = minutes.filter((minute) => input(minute * 60_000, minute > 0))
  // Minute 0 is unfocused and doesn't start the interval, so minute 1 reports first. Exactly 30
  // minutes later is enough, hence 31 and 61.
  expect(reported).toEqual([1, 31, 61])
})

// 'constructor' is a property that every plain object inherits, so it must not pass as a known
// group.
test.each([
  ['ai', { category: 'ai' }],
  ['other', { category: 'other' }],
  ['constructor', undefined],
  [null, undefined],
])('opening a message of the group %s reports the group only if it is known', (category, props) => {
  expect(messageOpen(category).props).toEqual(props)
})
