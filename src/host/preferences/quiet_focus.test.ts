/*
 * Tests focus mode with fake timers and a file in memory. `focusOf` sets the clock to a fixed time
 * and records each change as on or off, together with each summary, in one list, so the tests can
 * check the order too. Most tests empty that list after the setup steps, which emit changes
 * themselves.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { systemTimers } from '../../core/tools/timers'
import type { TextFile } from '../base/text_file'
import { createQuietMode } from './quiet_focus'

const MINUTE = 60_000

afterEach(() => {
  vi.useRealTimers()
})

function memoryFile(stored: string | null = null): TextFile {
  return {
    read: () => stored,
    write: (text) => {
      stored = text
    },
  }
}

const meOf = (person_no: string | null) => (person_no === null ? null : { person_no, roles: [] })

function focusOf(person: () => string | null, file = memoryFile()) {
  // Must come before `Date.now` is read below, or quiet mode would keep the real clock.
  vi.useFakeTimers({ now: new Date('2026-05-01T10:00:00+08:00') })
  const events: string[] = []
  const quiet = createQuietMode(
    { state: () => ({ me: meOf(person()) }) },
    { file, timers: systemTimers, now: Date.now },
  )
  quiet.onChange(() => events.push(quiet.state().active ? 'on' : 'off'))
  quiet.onSummaryDue(() => events.push('summary'))
  return { quiet, events, file }
}
const start = { action: 'start', choice: '60' } as const
const wantSummary = { action: 'summary', on: true } as const
/**
 * Moves the clock without running any timers, as when the computer sleeps or someone sets the
 * time.
 */
const moveClock = (ms: number) => vi.setSystemTime(Date.now() + ms)

test('focus settings saved by an older client are still read', () => {
  const stored = '{"A":{"until":null,"urgentPierce":false,"summaryAfterFocus":true}}'
  const { quiet } = focusOf(() => 'A', memoryFile(stored))
  expect(quiet.prefs()).toMatchObject({ urgentPierce: false, summaryAfterFocus: true })
})

test('focus mode ends on time, and one summary follows five minutes later', async () => {
  const { quiet, events } = focusOf(() => 'A')
  await quiet.act(wantSummary)
  expect(await quiet.act(start)).toMatchObject({ active: true, untilText: '11:00' })
  events.length = 0
  // The focus runs from 10:00 to 11:00. This stops one millisecond before the end, after many of
  // the minute checks have run without an event.
  await vi.advanceTimersByTimeAsync(60 * MINUTE - 1)
  expect(events).toEqual([])
  // Now one millisecond before 11:05: the end was announced at 11:00, and the summary is still
  // waiting.
  await vi.advanceTimersByTimeAsync(5 * MINUTE)
  expect(events).toEqual(['off'])
  await vi.advanceTimersByTimeAsync(1)
  expect(events).toEqual(['off', 'summary'])
  await vi.advanceTimersByTimeAsync(24 * 60 * MINUTE)
  expect(events).toHaveLength(2)
  // Once the focus and its summary are over, no minute check may keep running.
  expect(vi.getTimerCount()).toBe(0)
})

test('the summary after focus mode is cancelled by a new focus, a reset or a change of person', async () => {
  let person = 'A'
  const { quiet, events } = focusOf(() => person)
  // Stops a focus so that a summary is planned, runs the step, then waits six minutes, one more
  // than the delay. Tells whether the summary came.
  const after = async (step: () => unknown = () => null) => {
    await quiet.act(wantSummary)
    await quiet.act(start)
    await quiet.act({ action: 'stop' })
    events.length = 0
    await step()
    await vi.advanceTimersByTimeAsync(6 * MINUTE)
    return events.includes('summary')
  }
  expect(await after()).toBe(true)
  // The new focus lasts 60 minutes, so its own end can't add a summary within the six.
  expect(await after(() => quiet.act(start))).toBe(false)
  expect(await after(quiet.reset)).toBe(false)
  expect(
    await after(() => {
      person = 'B'
      // Quiet mode doesn't notice a new person by itself; `refresh` has to be called after the
      // change.
      quiet.refresh()
    }),
  ).toBe(false)
})

test.each([
  ['eight hours', 8 * 60 * MINUTE],
  ['a day', 24 * 60 * MINUTE],
])('focus mode ends within a minute after the clock jumps forward by %s', async (_, jump) => {
  const { quiet, events } = focusOf(() => 'A')
  await quiet.act(wantSummary)
  await quiet.act(start)
  events.length = 0
  moveClock(jump)
  expect(quiet.prefs().until).toBeNull()
  // The check that was already waiting fires after one minute and announces the end. The summary
  // follows five minutes later, just within these six.
  await vi.advanceTimersByTimeAsync(6 * MINUTE)
  expect(events).toEqual(['off', 'summary'])
})

test('after the clock is set back, focus mode lasts until its end time, and does not start again', async () => {
  const { quiet, events } = focusOf(() => 'A')
  await quiet.act(start)
  events.length = 0
  // The clock now shows 09:00 and the end stays at 11:00, so the focus takes two hours from here.
  moveClock(-60 * MINUTE)
  await vi.advanceTimersByTimeAsync(60 * MINUTE)
  expect(quiet.state().active).toBe(true)
  await vi.advanceTimersByTimeAsync(60 * MINUTE)
  // Back to 10:00, which is before the old end. The focus stays off because its end was stored as
  // null.
  moveClock(-60 * MINUTE)
  expect([quiet.state().active, ...events]).toEqual([false, 'off'])
})

test('focus mode survives a restart, and cannot start while nobody is signed in', async () => {
  const { quiet, file } = focusOf(() => 'A')
  await quiet.act({ action: 'start', choice: 'today' })
  const next = focusOf(() => 'A', file)
  // The saved focus period gets its timer only with this call, as at the start of the client.
  next.quiet.refresh()
  expect(next.quiet.state()).toMatchObject({ active: true, untilText: '今天 24:00' })
  const signedOut = focusOf(() => null)
  expect([
    await signedOut.quiet.act(start),
    await signedOut.quiet.reset(),
    signedOut.events,
  ]).toEqual([null, false, []])
})
