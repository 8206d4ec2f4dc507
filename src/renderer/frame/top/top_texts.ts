import { isoDate, weekdayName } from '../../../core/tools/days'

/** Formats the last day covered by the data, with its weekday. */
export function asOfText(asOf: string | null): string {
  if (!asOf) return '缺数'
  const day = asOf.slice(0, 10)
  return isoDate(day) === null ? day : `${day}（周${weekdayName(day)}）`
}
