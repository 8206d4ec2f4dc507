/**
 * Days and times as the group reads them: Shanghai time, whatever the computer's own zone.
 * A day is a text such as 2026-03-02.
 */
import { DASH } from './numbers'

const SHANGHAI_MS = 8 * 3_600_000
export const DAY_MS = 86_400_000

const DAY = /^\d{4}-\d{2}-\d{2}$/
const DAY_START = /^\d{4}-\d{2}-\d{2}/
const ISO_START = /^\d{4}-\d{2}/

/** The point in time that a text of the service names, in milliseconds. */
export function instantOf(value: unknown): number | null {
  if (typeof value !== 'string' || !ISO_START.test(value)) return null
  const at = Date.parse(value)
  return Number.isNaN(at) ? null : at
}

const shanghaiText = (at: number) => new Date(at + SHANGHAI_MS).toISOString()

/** 2026-03-02 08:30:00; a text that is no time is shown as it came. */
export function formatTime(value: string | null | undefined): string {
  if (!value) return DASH
  const at = instantOf(value)
  return at === null ? value : shanghaiText(at).slice(0, 19).replace('T', ' ')
}

export const shanghaiDate = (offset: number, now: number) =>
  shanghaiText(now + offset * DAY_MS).slice(0, 10)

export function shanghaiNow(now: number) {
  const text = shanghaiText(now)
  return { date: text.slice(0, 10), time: text.slice(11, 16) }
}

/** The value when it names a real day of the calendar. */
export function isoDate(value: unknown): string | null {
  if (typeof value !== 'string' || !DAY.test(value)) return null
  const at = Date.parse(value)
  return !Number.isNaN(at) && new Date(at).toISOString().startsWith(value) ? value : null
}

const DASHED_DAY = /^(?:(20\d\d)-)?(\d{1,2})-(\d{1,2})$/
const DAY_IN_DIGITS = /^(20\d\d)?(\d\d)(\d\d)$/

/**
 * The day that somebody means with 2027-1-20, 1-20, 1.20, 1月20日, 1月20号 or 0120; null when it is none.
 * Without a year it is one of today's, but December and January reach into each other.
 */
export function readDay(typed: string, today: string): string | null {
  const text = typed
    .normalize('NFKC')
    .replaceAll(' ', '')
    .replace(/[日号]$/, '')
    .replaceAll(/[./年月]/g, '-')
  const [, year, month = '', date = ''] = DASHED_DAY.exec(text) ?? DAY_IN_DIGITS.exec(text) ?? []
  // 1 in December for January, -1 the other way round, else 0.
  const ahead = Math.trunc((Number(today.slice(5, 7)) - Number(month)) / 11)
  const ofYear = year ?? String(Number(today.slice(0, 4)) + ahead)
  return isoDate(`${ofYear}-${month.padStart(2, '0')}-${date.padStart(2, '0')}`)
}

/** The day that a time begins with; empty for anything else. */
export const dateOnly = (value: unknown): string =>
  typeof value === 'string' ? (DAY_START.exec(value)?.[0] ?? '') : ''

/** The day n days later; a text that is no day stays as it is. */
export const addDays = (day: string, n: number) =>
  isoDate(day) === null ? day : new Date(Date.parse(day) + n * DAY_MS).toISOString().slice(0, 10)

/** 0 for Sunday to 6 for Saturday; NaN for a text that is no day. */
export const weekdayOf = (day: string) => (isoDate(day) === null ? NaN : new Date(day).getUTCDay())

/** The Monday of the day's week, which ends on Sunday. */
export const mondayOf = (day: string) => addDays(day, -((weekdayOf(day) + 6) % 7))

/** Monday and Sunday of the day's week. */
export const weekOf = (day: string) => ({ from: mondayOf(day), to: addDays(mondayOf(day), 6) })

/** Whole days from one day to another; null when one of them is no day. */
export const daysBetween = (from: string, to: string) =>
  isoDate(from) === null || isoDate(to) === null
    ? null
    : Math.round((Date.parse(to) - Date.parse(from)) / DAY_MS)

/** Whole days since a time, on the day given; null when one of them is no day. */
export function daysSince(time: unknown, today: string): number | null {
  const days = daysBetween(dateOnly(time), today)
  return days === null ? null : Math.max(0, days)
}

/** 日 to 六; empty for what is no day. */
export const weekdayName = (day: string): string => '日一二三四五六'[weekdayOf(day)] ?? ''
