/** Formats the assistant's times in the computer's own time zone. */

const two = (number: number) => String(number).padStart(2, '0')

function localTime(at: string | null): Date | null {
  const time = new Date(at ?? NaN)
  return Number.isNaN(time.getTime()) ? null : time
}

const dayText = (time: Date) =>
  `${String(time.getFullYear()).padStart(4, '0')}-${two(time.getMonth() + 1)}-${two(time.getDate())}`
const clockText = (time: Date) => `${two(time.getHours())}:${two(time.getMinutes())}`
const midnight = (time: Date) =>
  new Date(time.getFullYear(), time.getMonth(), time.getDate()).getTime()

export function clockOf(at: string | null): string {
  const time = localTime(at)
  return time ? clockText(time) : ''
}

export function dayOf(at: string | null): string {
  const time = localTime(at)
  return time ? dayText(time) : ''
}

/** 今天 10:42, 昨天 17:31, or the date of an earlier day. */
export function stampOf(at: string | null, now: number): string {
  const time = localTime(at)
  if (!time) return ''
  // Rounded, because days on which the clocks change don't have 24 hours.
  const days = Math.round((midnight(new Date(now)) - midnight(time)) / 86_400_000)
  if (days > 1) return dayText(time)
  return `${days === 1 ? '昨天' : '今天'} ${clockText(time)}`
}
