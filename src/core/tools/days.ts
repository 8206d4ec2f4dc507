/**
 * Dates and times in Shanghai time, whatever the computer's time zone. A day is a string such as
 * "2026-03-02".
 */
import { DASH } from './numbers'

const SHANGHAI_MS = 8 * 3_600_000
export const DAY_MS = 86_400_000

const DAY = /^\d{4}-\d{2}-\d{2}$/
const DAY_START = /^\d{4}-\d{2}-\d{2}/
const ISO_START = /^\d{4}-\d{2}/

/**
 * Parses an ISO time into milliseconds since 1970; null if it is invalid. Without an offset such as
 * "+08:00", a time counts as the computer's local time, and a date alone as midnight in UTC.
 */
export function instantOf(value: unknown): number | null {
  if (typeof value !== 'string' || !ISO_START.test(value)) return null
  const at = Date.parse(value)
  return Number.isNaN(at) ? null : at
}

const shanghaiText = (at: number) => new Date(at + SHANGHAI_MS).toISOString()

/** Formats an ISO time as "2026-03-02 08:30:00"; an invalid text is returned unchanged. */
export function formatTime(value: string | null | undefined): string {
  if (!value) return DASH
  const at = instantOf(value)
  return at === null ? value : shanghaiText(at).slice(0, 19).replace('T', ' ')
}

/** The date in Shanghai, `offset` days after `now`. */
export const shanghaiDate = (offset: number, now: number) =>
  shanghaiText(now + offset * DAY_MS).slice(0, 10)

export function shanghaiNow(now: number) {
  const text = shanghaiText(now)
  return { date: text.slice(0, 10), time: text.slice(11, 16) }
}

/** The value if it is a real calendar day; else null. */
export function isoDate(value: unknown): string | null {
  if (typeof value !== 'string' || !DAY.test(value)) return null
  const at = Date.parse(value)
  return !Number.isNaN(at) && new Date(at).toISOString().startsWith(value) ? value : null
}

const DASHED_DAY = /^(?:(20\d\d)-)?(\d{1,2})-(\d{1,2})$/
const DAY_IN_DIGITS = /^(20\d\d)?(\d\d)(\d\d)$/

/**
 * Parses a typed date, such as 2027-1-20, 1-20, 1.20, 1月20日, 1月20号 or 0120; null if it is invalid.
 * A date without a year is in the current year, except that January is in the next year when typed
 * in December, and December in the previous year when typed in January.
 */
export function readDay(typed: string, today: string): string | null {
  const text = typed
    .normalize('NFKC')
    .replaceAll(' ', '')
    .replace(/[日号]$/, '')
    .replaceAll(/[./年月]/g, '-')
  const [, year, month = '', date = ''] = DASHED_DAY.exec(text) ?? DAY_IN_DIGITS.exec(text) ?? []
  // 1 for a January date typed in December, -1 for a December date typed in January, else 0.
  const yearOffset = Math.trunc((Number(today.slice(5, 7)) - Number(month)) / 11)
  const fullYear = year ?? String(Number(today.slice(0, 4)) + yearOffset)
  return isoDate(`${fullYear}-${month.padStart(2, '0')}-${date.padStart(2, '0')}`)
}

/** The day at the start of an ISO time; empty if there is none. */
export const dateOnly = (value: unknown): string =>
  typeof value === 'string' ? (DAY_START.exec(value)?.[0] ?? '') : ''

/** The day `n` days later; an invalid day is returned unchanged. */
export const addDays = (day: string, n: number) =>
  isoDate(day) === null ? day : new Date(Date.parse(day) + n * DAY_MS).toISOString().slice(0, 10)

/** 0 for Sunday to 6 for Saturday; NaN for an invalid day. */
export const weekdayOf = (day: string) => (isoDate(day) === null ? NaN : new Date(day).getUTCDay())

/** The Monday of the day's week. Weeks start on Monday. */
export const mondayOf = (day: string) => addDays(day, -((weekdayOf(day) + 6) % 7))

/** The Monday and Sunday of the day's week. */
export const weekOf = (day: string) => ({ from: mondayOf(day), to: addDays(mondayOf(day), 6) })

/** The number of days from one day to another; null if either is invalid. */
export const daysBetween = (from: string, to: string) =>
  isoDate(from) === null || isoDate(to) === null
    ? null
    : Math.round((Date.parse(to) - Date.parse(from)) / DAY_MS)

/**
 * The number of days from a time to `today`, 0 if it is in the future; null if either is invalid.
 */
export function daysSince(time: unknown, today: string): number | null {
  const days = daysBetween(dateOnly(time), today)
  return days === null ? null : Math.max(0, days)
}

/** The weekday in Chinese: 日 for Sunday to 六 for Saturday. Empty for an invalid day. */
export const weekdayName = (day: string): string => '日一二三四五六'[weekdayOf(day)] ?? ''
