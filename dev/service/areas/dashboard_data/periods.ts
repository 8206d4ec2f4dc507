/*
 * Turns a period's key into two spans of days to compare. Rolling periods count back a number of
 * days; calendar periods start on the first of a month and are compared with the equally long
 * start of the period before.
 */
import { addDays, daysBetween } from '../../../../src/core/tools/days'

/**
 * Both ends belong to the span.
 */
export interface Span {
  readonly from: string
  readonly to: string
}

const LENGTHS: Readonly<Record<string, number>> = {
  today: 1,
  '3d': 3,
  '7d': 7,
  '14d': 14,
  '15d': 15,
  '30d': 30,
}
/** Length of the calendar periods in months. */
const MONTHS: Readonly<Record<string, number>> = { month: 1, quarter: 3, year: 12 }

export const isPeriod = (key: string) => Object.hasOwn(LENGTHS, key) || Object.hasOwn(MONTHS, key)

/**
 * For August and 3 months: floor(7 / 3) * 3 + 1 = 7, so July.
 */
function startOf(day: string, months: number) {
  const month = Math.floor((Number(day.slice(5, 7)) - 1) / months) * months + 1
  return `${day.slice(0, 5)}${String(month).padStart(2, '0')}-01`
}

/** The period that ends on `day`, and the one before to compare it with. */
export function spansOf(period: string, day: string): { current: Span; previous: Span } {
  const months = MONTHS[period]
  if (!months) {
    // Unknown keys count as 7 days.
    const length = LENGTHS[period] ?? 7
    const from = addDays(day, 1 - length)
    const previous = { from: addDays(from, -length), to: addDays(from, -1) }
    return { current: { from, to: day }, previous }
  }
  const from = startOf(day, months)
  const before = startOf(addDays(from, -1), months)
  // On May 31, 30 days have passed; April 1 plus 30 is May 1, so the end is cut to April 30.
  const passed = daysBetween(from, day) ?? 0
  const end = addDays(before, passed)
  return {
    current: { from, to: day },
    previous: { from: before, to: end < from ? end : addDays(from, -1) },
  }
}
