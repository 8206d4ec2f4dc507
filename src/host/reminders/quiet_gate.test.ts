/*
 * Feeds timed batches of reminders to a single quiet gate and checks what pops up and which sound
 * each batch gets. The gate reads its settings through functions, so a test can change `focus` or
 * `local` between two batches. Times are offsets from a fixed noon and are passed in, so no test
 * has to wait. The gate remembers earlier batches: the order within a test matters, and each test
 * starts with a reset gate and default settings.
 */
import { beforeEach, expect, test } from 'vitest'
import { DEFAULT_FOCUS } from '../../core/focus'
import { DEFAULT_LOCAL_BEHAVIOR } from '../../core/local_behavior'
import { readMessage } from '../../core/unread_reminder'
import type { UnreadReminder } from '../../core/unread_reminder'
import { createQuietGate } from './quiet_gate'

const SECOND = 1000
const MINUTE = 60 * SECOND
const NOON = new Date(2026, 4, 4, 12).getTime()

let lastId = 0
function message(fields: Record<string, unknown> = {}): UnreadReminder {
  // Ids go on growing across the tests, so the default titles differ and messages aren't taken for
  // duplicates by accident.
  const id = (lastId += 1)
  const read = readMessage({ id, read_at: null, title: `提醒 ${id}`, source: 'local', ...fields })
  if (read === null) throw new Error('no message')
  return read
}
const urgent = { level: 'urgent' }
const silent = { voice_auto: false }
const personal = { source: 'plan', category: 'task_due' }

let focus = DEFAULT_FOCUS
let local = DEFAULT_LOCAL_BEHAVIOR
const gate = createQuietGate({ focus: () => focus, local: () => local })
beforeEach(() => {
  focus = DEFAULT_FOCUS
  local = DEFAULT_LOCAL_BEHAVIOR
  gate.reset()
})

const admitAt = (at: number, ...items: UnreadReminder[]) => gate.admit(items, NOON + at)
/** The kind of sound for each batch, which is given as [time, ...messages]. */
const soundsOf = (...batches: [number, ...UnreadReminder[]][]) =>
  batches.map(([at, ...items]) => admitAt(at, ...items).voice.kind)

test('ordinary reminders are read aloud once a minute at most, urgent ones once in 30 seconds', () => {
  // At 40 seconds a beep replaces speech. The urgent reminder at 62 is read although an ordinary
  // one was read a second before, and those at 63 and 64 follow too closely even for a beep. The
  // personal one at 92 is read just 30 seconds after the urgent one.
  expect(
    soundsOf(
      [0, message()],
      [40 * SECOND, message()],
      [61 * SECOND, message()],
      [62 * SECOND, message(urgent)],
      [63 * SECOND, message(urgent)],
      [64 * SECOND, message()],
      [92 * SECOND, message(personal)],
    ),
  ).toEqual(['items', 'beep', 'items', 'items', 'none', 'none', 'items'])
})

test('two reminders at once give a summary, and one with voice disabled makes a sound unless another was just read aloud', () => {
  // The plan reminder comes first in the summary, although it was passed second.
  const two = admitAt(0, message(), message(personal)).voice
  expect(two).toMatchObject({ kind: 'summary', items: [{ source: 'plan' }, { source: 'local' }] })
  expect(
    soundsOf([MINUTE, message(silent)], [MINUTE, message()], [MINUTE, message(silent)]),
  ).toEqual(['items', 'items', 'none'])
})

test('a flood of reminders is announced once, and ordinary reminders are then counted, not listed', () => {
  const flood = admitAt(0, message(silent), message(silent), message(silent), message())
  expect(flood).toMatchObject({ summaryOnly: true, voice: { kind: 'summary' } })
  // While the flood lasts, a single ordinary reminder makes no sound, but an urgent one is still
  // read.
  expect(soundsOf([MINUTE, message()], [2 * MINUTE, message(urgent)])).toEqual(['none', 'items'])
  // Five minutes later the first four no longer count, so the flood is over.
  const after = admitAt(5 * MINUTE, message())
  expect(after).toMatchObject({ summaryOnly: false, voice: { kind: 'items' } })
  // A second flood is announced, too, even without a reminder between the two.
  const four = () => [message(), message(), message(), message()]
  expect(soundsOf([60 * MINUTE, ...four()], [70 * MINUTE, ...four()])).toEqual([
    'summary',
    'summary',
  ])

  // A flood that goes on with single reminders is not announced again.
  gate.reset()
  // The fourth reminder, at minute 3, starts the flood. Minute 4 is left out, so from then on each
  // reminder finds exactly four in its five minutes: at minute 8 these are 5, 6, 7 and 8.
  const drops = [0, 1, 2, 3, 5, 6, 7, 8].map((minute): [number, UnreadReminder] => [
    minute * MINUTE,
    message(),
  ])
  expect(soundsOf(...drops).slice(3)).toEqual(['summary', 'none', 'none', 'none', 'none'])

  gate.reset()
  const own = [message(personal), message(personal), message(personal), message(personal)]
  // Four ordinary reminders at once would be a flood, but personal ones don't add up to one.
  expect(admitAt(0, ...own).summaryOnly).toBe(false)
})

test('duplicates are dropped for ten minutes, except urgent and personal reminders', () => {
  const same = { title: '库存不足' }
  const popped = (at: number, fields: Record<string, unknown>) =>
    admitAt(at, message(fields)).popup.length
  // The copy dropped at minute 9 doesn't extend the wait, or the one at minute 10 would be
  // dropped, too.
  expect([0, 9, 10].map((minute) => popped(minute * MINUTE, same))).toEqual([1, 0, 1])
  expect([11, 12].map((minute) => popped(minute * MINUTE, { ...same, ...urgent }))).toEqual([1, 1])
  expect([13, 14].map((minute) => popped(minute * MINUTE, { ...same, ...personal }))).toEqual([
    1, 1,
  ])
  // An urgent duplicate restarts the ten minutes.
  expect(popped(21 * MINUTE, same)).toBe(0)
})

test('focus mode lets only urgent reminders through, or none if the user has blocked urgent ones, too', () => {
  const popped = (at: number) => admitAt(at, message(), message(urgent)).popup.length
  focus = { ...DEFAULT_FOCUS, until: NOON + 2 }
  expect(popped(0)).toBe(1)
  focus = { ...focus, urgentPierce: false }
  // Focus mode is over at exactly `until`: one millisecond before it nothing gets through, and at
  // offset 2 both reminders do.
  expect([popped(1), popped(2)]).toEqual([0, 2])
})

test("outside the speaking hours reminders are rejected, and don't count as duplicates later", () => {
  const early = message(urgent)
  const ordinary = message()
  local = { ...local, speakHoursEnabled: true, speakStart: '12:01' }
  expect(admitAt(0, early, ordinary)).toMatchObject({ popup: [], voice: { kind: 'none' } })
  // The ordinary reminder proves the point, as an urgent duplicate would get through anyway.
  expect(admitAt(MINUTE, early, ordinary).popup).toEqual([early, ordinary])
})

test('setting the clock back does not delay the next spoken reminder', () => {
  // The clock goes back an hour. The first reminder after that is silent, but the next one a
  // minute later is read, whereas a wait still measured from noon would last about an hour more.
  expect(soundsOf([0, message()], [-60 * MINUTE, message()])).toEqual(['items', 'none'])
  expect(soundsOf([-59 * MINUTE, message()])).toEqual(['items'])
})
