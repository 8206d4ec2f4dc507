/**
 * Times of day, written "HH:MM" with a 24-hour clock. Speaking hours and the time that a
 * reminder is announced with follow the computer's own clock, everything else Shanghai's.
 */
const DAY_MS = 86_400_000
const SHANGHAI_OFFSET_MS = 8 * 3_600_000

const CLOCK = /^([01][0-9]|2[0-3]):[0-5][0-9]$/

const two = (number: number) => String(number).padStart(2, '0')

export const isClock = (value: unknown): value is string =>
  typeof value === 'string' && CLOCK.test(value)

/** The minute of the day of a clock. */
export const minutesOf = (clock: string) =>
  Number(clock.slice(0, 2)) * 60 + Number(clock.slice(3, 5))

export function localClock(ms: number): string {
  const date = new Date(ms)
  return `${two(date.getHours())}:${two(date.getMinutes())}`
}

export function shanghaiClock(ms: number): string {
  const date = new Date(ms + SHANGHAI_OFFSET_MS)
  return `${two(date.getUTCHours())}:${two(date.getUTCMinutes())}`
}

/** When Shanghai's next day begins; at midnight itself that is a day later. */
export const shanghaiMidnightAfter = (ms: number) =>
  (Math.floor((ms + SHANGHAI_OFFSET_MS) / DAY_MS) + 1) * DAY_MS - SHANGHAI_OFFSET_MS
