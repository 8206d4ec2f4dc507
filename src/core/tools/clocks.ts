/**
 * Times of day as "HH:MM" (24 hours). Speaking hours and the time in a reminder's text use the
 * computer's time zone, everything else Shanghai time.
 */
import { shanghaiDate, shanghaiNow } from './days'

const CLOCK = /^([01][0-9]|2[0-3]):[0-5][0-9]$/

export const isClock = (value: unknown): value is string =>
  typeof value === 'string' && CLOCK.test(value)

const TYPED = /^(\d{1,2})(?:[:.。点]?(\d\d))?点?$/

/** Parses a typed time, such as 930, 9:30, 9.30, 9点30, 0930 or 9; null if it is invalid. */
export function readClock(typed: string): string | null {
  const [, hour, minute = '00'] = TYPED.exec(typed.normalize('NFKC').replaceAll(' ', '')) ?? []
  const clock = `${hour?.padStart(2, '0')}:${minute}`
  return isClock(clock) ? clock : null
}

/** Minutes since midnight. */
export const minutesOf = (clock: string) =>
  Number(clock.slice(0, 2)) * 60 + Number(clock.slice(3, 5))

/** All half hours of a day, from 00:00 on. */
export const HALF_HOURS: readonly string[] = Array.from(
  { length: 48 },
  (_, at) => `${String(at >> 1).padStart(2, '0')}:${at % 2 ? '30' : '00'}`,
)

export function localClock(ms: number): string {
  const date = new Date(ms)
  return [date.getHours(), date.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':')
}

export const shanghaiClock = (ms: number) => shanghaiNow(ms).time

/** The first midnight in Shanghai after this time, in milliseconds since 1970. */
export const shanghaiMidnightAfter = (ms: number) =>
  Date.parse(`${shanghaiDate(1, ms)}T00:00:00+08:00`)
