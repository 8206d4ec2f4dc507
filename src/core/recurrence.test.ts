/*
 * Checks the reading of recurrence rules, the matching of single days and the search for the next
 * run, with dates given as plain text.
 */
import { expect, test } from 'vitest'
import { nextRun, readRecurrence, runsOn } from './recurrence'

test.each([
  ['0 9 * * 7', { dow: [0] }],
  ['0 9 * * 1-5/2', { dow: [1, 3, 5] }],
  ['0 9 5/10 */4 *', { dom: [5, 15, 25], month: [1, 5, 9] }],
  [' 5  9 1,15 * * ', { dom: [1, 15] }],
])('the day fields of the rule "%s" are parsed', (rule, days) => {
  // Fields without a limit are null and are left out of the comparison.
  const { dom, month, dow } = readRecurrence(rule) ?? {}
  const listed = Object.entries({ dom, month, dow }).flatMap(([field, values]) =>
    values ? [[field, [...values]]] : [],
  )
  expect(Object.fromEntries(listed)).toEqual(days)
})

test.each([
  '0 9 1,,3 * *',
  '0 9 x * *',
  '0 9 5-3 * *',
  '0 9 */0 * *',
  '0 9 32 * *',
  '0 9 * 13 *',
  '0 9 * * 8',
  '0 24 * * *',
  '60 9 * * *',
  '*/5 * * * *',
  '0 9 * *',
  '',
])('the rule "%s" is refused', (rule) => expect(readRecurrence(rule)).toBeNull())

test('a rule with a day of the month and a day of the week runs if either matches', () => {
  const rule = readRecurrence('0 9 13 * 5')
  // A Friday the 13th, another Friday, a 13th on a Sunday, a day that matches neither, and a date
  // that doesn't exist.
  const days = ['2025-06-13', '2025-06-06', '2025-07-13', '2025-06-12', '2025-02-30']
  expect(days.map((day) => rule && runsOn(rule, day))).toEqual([true, true, true, false, false])
})

// The search covers offsets of 0 to 365 days: 2028-02-29 is 365 days after 2027-03-01 but 366
// after 2027-02-28, hence null.
test.each([
  ['0 9 * * *', '2026-03-02', '08:59', '2026-03-02 09:00'],
  ['0 9 * * *', '2026-03-02', '09:00', '2026-03-03 09:00'],
  ['0 9 * * 1', '2026-03-02', '10:00', '2026-03-09 09:00'],
  ['0 9 31 * *', '2026-03-31', '10:00', '2026-05-31 09:00'],
  ['0 9 31 2 *', '2026-03-02', '08:00', null],
  ['0 9 29 2 *', '2027-03-01', '08:00', '2028-02-29 09:00'],
  ['0 9 29 2 *', '2027-02-28', '08:00', null],
])('the next run of "%s" after %s %s is %s', (rule, date, time, next) => {
  const run = nextRun(rule, { date, time })
  expect(run && `${run.date} ${run.time}`).toBe(next)
})
