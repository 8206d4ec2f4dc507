import { shanghaiDate } from '../../../../core/tools/days'

const OVERDUE_DAYS = 366
const WINDOW_DAYS = 60

export interface DayWindow {
  readonly from: string
  readonly to: string
}

/**
 * Splits the year up to yesterday into date ranges that are short enough for one request each, the
 * latest first.
 */
export function overdueWindows(now: number): DayWindow[] {
  const windows: DayWindow[] = []
  for (let last = 1; last <= OVERDUE_DAYS; last += WINDOW_DAYS) {
    const first = Math.min(last + WINDOW_DAYS - 1, OVERDUE_DAYS)
    windows.push({ from: shanghaiDate(-first, now), to: shanghaiDate(-last, now) })
  }
  return windows
}
