/*
 * Pins down how focus mode starts, is extended, runs out and is read back from storage. Raw
 * actions pass through `parseFocusAct` into `applyFocusAct`, and the resulting settings are judged
 * by `focusStateOf` and `focusAllows`. Each call gets its own `now`, so no result depends on the
 * real clock.
 */
import { expect, test } from 'vitest'
import {
  applyFocusAct,
  DEFAULT_FOCUS,
  focusAllows,
  focusStateOf,
  parseFocus,
  parseFocusAct,
} from './focus'
import type { FocusAct } from './focus'

/**
 * The fixed +08:00 offset keeps the expected times the same in whatever time zone the tests run.
 */
const at = (text: string) => Date.parse(`${text}+08:00`)
const MORNING = at('2026-05-01T10:00:00')

// 120 minutes from 22:00 end exactly at midnight and read 24:00, like `today`; 30 minutes from
// 23:50 pass it and read 00:20. 07:59:59 in Shanghai is still the previous day in UTC, so an end
// taken from the UTC date would be a day early.
test.each<[string, string, string, string]>([
  ['30', '2026-05-01T23:50:00', '2026-05-02T00:20:00', '00:20'],
  ['60', '2026-05-01T10:00:00', '2026-05-01T11:00:00', '11:00'],
  ['120', '2026-05-01T22:00:00', '2026-05-02T00:00:00', '今天 24:00'],
  ['today', '2026-05-01T23:30:00', '2026-05-02T00:00:00', '今天 24:00'],
  ['today', '2026-05-01T00:00:00', '2026-05-02T00:00:00', '今天 24:00'],
  ['today', '2026-05-01T07:59:59', '2026-05-02T00:00:00', '今天 24:00'],
])('focus with the choice %s, started at %s, ends at %s', (choice, from, end, text) => {
  const act = parseFocusAct({ action: 'start', choice }) as FocusAct
  const prefs = applyFocusAct(DEFAULT_FOCUS, act, at(from))
  expect(prefs.until).toBe(at(end))
  expect(focusStateOf(prefs, at(from))).toMatchObject({
    active: true,
    untilText: text,
    status: `专注模式中，到 ${text} 自动恢复`,
  })
  // The end is exclusive: at `until` itself focus is already off.
  expect(focusStateOf(prefs, at(end))).toMatchObject({ active: false, until: null })
})

test('an unknown or malformed focus action is refused', () => {
  const refused = [
    null,
    'stop',
    [{ action: 'stop' }],
    { action: 'pause' },
    { action: 'start', choice: 60 },
    { action: 'start', choice: '45' },
    { action: 'extend', minutes: 60 },
    { action: 'pierce', on: 'true' },
  ]
  expect(refused.map(parseFocusAct)).toEqual(refused.map(() => null))
})

test('focus can be extended only while it is active', () => {
  const extend = { action: 'extend', minutes: 30 } as const
  const running = { ...DEFAULT_FOCUS, until: MORNING + 60_000 }
  // One minute was left, so 30 more make 31: the extension counts from the old end, not from now.
  expect(applyFocusAct(running, extend, MORNING).until).toBe(MORNING + 31 * 60_000)
  // `toBe` compares identity: a refused extension hands back the very same object.
  expect(applyFocusAct(running, extend, MORNING + 60_000)).toBe(running)
})

test('focus blocks ordinary reminders, and urgent ones too if urgentPierce is off', () => {
  const running = { ...DEFAULT_FOCUS, until: MORNING + 1 }
  const silent = { ...running, urgentPierce: false }
  const cases: [typeof running, number, boolean, boolean][] = [
    [running, MORNING, true, true],
    [running, MORNING, false, false],
    [silent, MORNING, true, false],
    [silent, MORNING + 1, false, true],
  ]
  for (const [prefs, now, urgent, allowed] of cases) {
    expect(focusAllows(prefs, now, urgent)).toBe(allowed)
  }
})

test('a malformed stored focus record is refused, but summaryAfterFocus may be missing', () => {
  expect(parseFocus({ until: 5, urgentPierce: false })).toEqual({
    until: 5,
    urgentPierce: false,
    summaryAfterFocus: false,
  })
  const broken = [{ urgentPierce: true }, { until: NaN, urgentPierce: true }, { until: null }, []]
  expect(broken.map(parseFocus)).toEqual(broken.map(() => null))
})
