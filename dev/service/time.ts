/** Time stamps in the API are in Shanghai's time zone: 2026-03-01T09:30:00+08:00. */
import { formatTime, shanghaiDate } from '../../src/core/tools/days'

export const MINUTE = 60_000
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

export const stamp = (ms: number) =>
  `${formatTime(new Date(ms).toISOString()).replace(' ', 'T')}+08:00`

export const dayOf = (ms: number) => shanghaiDate(0, ms)

/** Converts a day and time in Shanghai to milliseconds. */
export const momentOf = (day: string, clock = '00:00') => Date.parse(`${day}T${clock}:00+08:00`)

/** Whether a day is in a date range. An end that is missing or empty leaves the range open. */
export const isDayBetween = (day: string, from: string | null, to: string | null) =>
  (!from || day >= from) && (!to || day <= to)
