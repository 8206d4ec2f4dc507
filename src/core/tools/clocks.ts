/**
 * Times of day, written "HH:MM" with a 24-hour clock. Speaking hours and the time that a
 * reminder is announced with follow the computer's own clock, everything else Shanghai's.
 */
import { shanghaiDate, shanghaiNow } from './days'

const CLOCK = /^([01][0-9]|2[0-3]):[0-5][0-9]$/

export const isClock = (value: unknown): value is string =>
  typeof value === 'string' && CLOCK.test(value)

/** The minute of the day of a clock. */
export const minutesOf = (clock: string) =>
  Number(clock.slice(0, 2)) * 60 + Number(clock.slice(3, 5))

export function localClock(ms: number): string {
  const date = new Date(ms)
  return [date.getHours(), date.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':')
}

export const shanghaiClock = (ms: number) => shanghaiNow(ms).time

/** When Shanghai's next day begins; at midnight itself that is a day later. */
export const shanghaiMidnightAfter = (ms: number) =>
  Date.parse(`${shanghaiDate(1, ms)}T00:00:00+08:00`)
