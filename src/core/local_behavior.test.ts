/*
 * Checks the limits of the speaking hours and the merging of partial settings, with the switch for
 * the hours turned on in `office` and off in the defaults.
 */
import { expect, test } from 'vitest'
import {
  DEFAULT_LOCAL_BEHAVIOR,
  localStatusText,
  parseLocalInput,
  withinSpeakHours,
} from './local_behavior'

const office = { ...DEFAULT_LOCAL_BEHAVIOR, speakHoursEnabled: true }
/**
 * Built in local time, because the speaking hours follow the computer's clock. The 59 seconds show
 * that only the minute counts: 18:59:59 is still inside.
 */
const at = (hours: number, minutes: number) => new Date(2026, 2, 2, hours, minutes, 59).getTime()

test('the speaking hours include their start and exclude their end, also in the status text', () => {
  const times = [at(7, 59), at(8, 0), at(18, 59), at(19, 0)]
  expect(times.map((time) => withinSpeakHours(office, time))).toEqual([false, true, true, false])
  expect(times.every((time) => withinSpeakHours(DEFAULT_LOCAL_BEHAVIOR, time))).toBe(true)
  expect(localStatusText(office, at(8, 0))).toBe('只在 08:00–19:00 播报')
  expect(localStatusText(office, at(19, 0))).toBe('只在 08:00–19:00 播报，现在静默入库')
  expect(localStatusText(DEFAULT_LOCAL_BEHAVIOR, at(3, 0))).toBe('全天播报')
})

test('a partial change is merged into the settings, and an invalid change is refused', () => {
  // The unknown `theme` is dropped.
  expect(parseLocalInput({ speakEnd: '21:30', theme: 'dark' }, office)).toEqual({
    ...office,
    speakEnd: '21:30',
  })
  // Each change is judged after merging: a start of 19:00 is a valid time but equals the end in
  // `office`, which leaves no hours.
  const refused = [
    ['speakEnd'],
    { speakEnd: null },
    { speakStart: '19:00' },
    { speakStart: '20:00' },
    { speakStart: '8:00' },
    { speakEnd: '24:00' },
    { closeToTray: 'no' },
  ]
  expect(refused.map((input) => parseLocalInput(input, office))).toEqual(refused.map(() => null))
})
