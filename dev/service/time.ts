/** Shanghai time, in which the service writes and reads every day and clock. */
const OFFSET = 8 * 3_600_000
export const MINUTE = 60_000
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

/** 2026-03-01T09:30:00+08:00 */
export const stamp = (ms: number) => `${new Date(ms + OFFSET).toISOString().slice(0, 19)}+08:00`

export const dayOf = (ms: number) => stamp(ms).slice(0, 10)

export const clockOf = (ms: number) => stamp(ms).slice(11, 16)

/** The moment of a day and clock in Shanghai. */
export const momentOf = (day: string, clock = '00:00') => Date.parse(`${day}T${clock}:00+08:00`)

export const addDays = (day: string, days: number) => dayOf(momentOf(day, '12:00') + days * DAY)

export const isDay = (text: unknown): text is string =>
  typeof text === 'string' &&
  /^\d{4}-\d{2}-\d{2}$/.test(text) &&
  !Number.isNaN(momentOf(text)) &&
  dayOf(momentOf(text)) === text

export const isClock = (text: unknown): text is string =>
  typeof text === 'string' && /^([01]\d|2[0-3]):[0-5]\d$/.test(text)
