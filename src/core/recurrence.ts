/**
 * Recurrence rules in cron syntax: minute, hour, day of month, month, day of week (0 and 7 are
 * Sunday). Minute and hour must be plain numbers, so a rule runs at most once a day.
 */
import { addDays, isoDate, weekdayOf } from './tools/days'

const DAYS_AHEAD = 366

const CALENDAR_FIELDS = Object.freeze({
  dom: { least: 1, most: 31 },
  month: { least: 1, most: 12 },
  dow: { least: 0, most: 7 },
})
export type CalendarField = keyof typeof CALENDAR_FIELDS

/** The allowed values of a field; null for all. */
type Allowed = ReadonlySet<number> | null

export interface Recurrence {
  /** HH:MM. */
  readonly time: string
  readonly dom: Allowed
  readonly month: Allowed
  readonly dow: Allowed
}

const ITEM = /^(?:\*|(\d+)(?:-(\d+))?)(?:\/(\d+))?$/
const SHORT_NUMBER = /^\d{1,2}$/

/** Expands "3", "1-5", "1-5/2" or "5/10" into its values; null if it is invalid. */
function valuesOf(item: string, field: CalendarField): number[] | null {
  const { least, most } = CALENDAR_FIELDS[field]
  const [all, first, last, step = '1'] = ITEM.exec(item) ?? []
  if (all === undefined) return null
  const from = Number(first ?? least)
  const defaultEnd = first === undefined || item.includes('/') ? most : from
  const to = Number(last ?? defaultEnd)
  const by = Number(step)
  if (by < 1 || from < least || to > most || from > to) return null
  return Array.from({ length: Math.floor((to - from) / by) + 1 }, (_, at) => from + at * by)
}

/** The allowed values of a field: null for "*", undefined if it is invalid. */
export function readField(text: string, field: CalendarField): Allowed | undefined {
  if (text === '*') return null
  const values = text.split(',').map((item) => valuesOf(item, field))
  if (values.includes(null)) return undefined
  return new Set(values.flatMap((each) => each ?? []).map((n) => (field === 'dow' ? n % 7 : n)))
}

export const fieldsOf = (rule: string) => rule.trim().split(/\s+/)

/** HH:MM from the minute and hour fields; null unless both are plain numbers of a valid time. */
export function clockOfRule(minute = '', hour = ''): string | null {
  if (!SHORT_NUMBER.test(minute) || !SHORT_NUMBER.test(hour)) return null
  if (Number(minute) > 59 || Number(hour) > 23) return null
  return `${hour.padStart(2, '0')}:${minute.padStart(2, '0')}`
}

export function readRecurrence(rule: string): Recurrence | null {
  const fields = fieldsOf(rule)
  const [minute, hour, ...days] = fields
  const time = clockOfRule(minute, hour)
  if (fields.length !== 5 || time === null) return null
  const [dom, month, dow] = (['dom', 'month', 'dow'] as const).map((field, at) =>
    readField(days[at] ?? '', field),
  )
  return dom === undefined || month === undefined || dow === undefined
    ? null
    : { time, dom, month, dow }
}

/**
 * Whether the rule runs on this day. If it limits both the day of the month and the day of the
 * week, one match is enough, as in cron.
 */
export function runsOn({ dom, month, dow }: Recurrence, day: string): boolean {
  if (isoDate(day) === null || month?.has(Number(day.slice(5, 7))) === false) return false
  const limits = [dom?.has(Number(day.slice(8))), dow?.has(weekdayOf(day))]
  return limits.includes(true) || !limits.includes(false)
}

export interface Moment {
  readonly date: string
  readonly time: string
}

/** The next run within a year. A run in the current minute counts as passed. */
export function nextRun(rule: string, now: Moment): Moment | null {
  const recurrence = readRecurrence(rule)
  if (recurrence === null) return null
  const { time } = recurrence
  for (let ahead = time > now.time ? 0 : 1; ahead < DAYS_AHEAD; ahead += 1) {
    const date = addDays(now.date, ahead)
    if (runsOn(recurrence, date)) return { date, time }
  }
  return null
}
