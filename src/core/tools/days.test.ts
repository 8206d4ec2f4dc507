/*
 * Checks the conversion of times to Shanghai dates, the arithmetic on days and the reading of
 * typed dates. The current time and today's date are passed in as arguments, so the results don't
 * depend on when the tests run. Invalid input is part of the cases, because these functions return
 * it unchanged or return null instead of throwing.
 */
import { expect, test } from 'vitest'
import {
  addDays,
  daysBetween,
  daysSince,
  formatTime,
  isoDate,
  mondayOf,
  readDay,
  shanghaiDate,
  weekdayOf,
} from './days'

test.each([
  ['2026-03-01T16:30:00Z', '2026-03-02 00:30:00'],
  ['2026-03-02T00:30:00+08:00', '2026-03-02 00:30:00'],
  ['2026-03-01', '2026-03-01 08:00:00'],
  ['第 3 批', '第 3 批'],
  ['2026-99-01', '2026-99-01'],
  ['', '—'],
  [null, '—'],
])('formatTime(%j) returns "%s"', (value, text) => {
  expect(formatTime(value)).toBe(text)
})

test('shanghaiDate changes to the next day at 16:00 UTC', () => {
  const now = Date.parse('2026-03-01T16:00:00Z')
  expect([shanghaiDate(0, now - 1), shanghaiDate(0, now), shanghaiDate(-1, now)]).toEqual([
    '2026-03-01',
    '2026-03-02',
    '2026-03-01',
  ])
})

test('days are added and counted across leap days and year ends, and invalid days cause no error', () => {
  expect(addDays('2024-02-28', 1)).toBe('2024-02-29')
  expect(addDays('2025-01-01', -1)).toBe('2024-12-31')
  expect(mondayOf('2026-03-08')).toBe('2026-03-02')
  expect(mondayOf('2026-03-02')).toBe('2026-03-02')
  expect(weekdayOf('2025-01-05')).toBe(0)
  expect(daysBetween('2024-02-28', '2024-03-01')).toBe(2)
  // Only the day at the start of a time counts: 22:00 on 1 May is 2 days before 3 May. 9 May would
  // give -6, which is raised to 0.
  const since = ['2024-05-01T22:00:00', '2024-05-09', ''].map((at) => daysSince(at, '2024-05-03'))
  expect(since).toEqual([2, 0, null])
  expect([addDays('明天', 1), mondayOf('明天'), daysBetween('', '2024-03-01')]).toEqual([
    '明天',
    '明天',
    null,
  ])
})

test('isoDate accepts only real days in the form YYYY-MM-DD', () => {
  const days = ['2024-02-29', '2026-02-29', '2025-13-01', '2024-2-9', '2024-02-29 ', 20240229]
  expect(days.map(isoDate)).toEqual(['2024-02-29', null, null, null, null, null])
})

const NEW_YEAR = '2027-01-01'
// The year offset is the difference of the months divided by 11 and truncated, so only December
// and January shift it: (12 - 1) / 11 is 1, but (12 - 2) / 11 becomes 0.
test.each([
  [
    NEW_YEAR,
    '1-20 1.20 1/20 1月20日 1月20号 0120 ２０２７－１－２０ 2027年1月20日 20270120 2027.01.20',
    '2027-01-20',
  ],
  [NEW_YEAR, '12-31 1231', '2026-12-31'],
  ['2027-12-30', '1-5 1月5日', '2028-01-05'],
  ['2027-12-30', '2-5 0205', '2027-02-05'],
  ['2027-02-01', '12-31', '2027-12-31'],
  [NEW_YEAR, '明天 2-30 2027-02-30 13-1 20 2027 27-1-20 1027-1-20 1-20-3 1-2027-1-20 -', null],
])('on %s, readDay parses each of "%s" as %s', (today, typed, day) => {
  // Spaces separate the typed texts of a row, so none of them can contain one.
  expect(typed.split(' ').map((text) => readDay(text, today))).toEqual(
    typed.split(' ').map(() => day),
  )
})
