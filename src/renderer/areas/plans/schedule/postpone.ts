/** The times to which a plan item can be postponed with one click. */
import { isClock, minutesOf } from '../../../../core/tools/clocks'
import { addDays, mondayOf, shanghaiNow } from '../../../../core/tools/days'
import type { Reschedule } from '../dialogs/plan_times'
import type { PlanTask } from '../shared/plan_task'

/**
 * One entry of the postpone menu. `key` names the choice when it is computed again at the click,
 * `when` is the text for the user, and `body` is what gets sent.
 */
export interface PostponeChoice {
  readonly key: string
  readonly label: string
  /** The new date and time as text. */
  readonly when: string
  readonly body: Reschedule
}

/** 23:59: an item must not run past midnight. */
const LAST_MIN = 1439
/** 20:00 */
const TONIGHT_MIN = 1200
const RELATIVE_STEPS = [
  { key: 'm30', label: '30 分钟', minutes: 30 },
  { key: 'h1', label: '1 小时', minutes: 60 },
  { key: 'h2', label: '2 小时', minutes: 120 },
]

/**
 * Null stands for a missing or malformed time. A null start makes the item count as all-day below.
 */
const minuteOf = (clock: string | null) => (isClock(clock) ? minutesOf(clock) : null)
const clockOf = (minute: number) =>
  [Math.floor(minute / 60), minute % 60].map((part) => String(part).padStart(2, '0')).join(':')

const shortDay = (day: string) => day.slice(5)

/**
 * Builds the text from the new times: a null start reads 全天 and a null end is left out. With today
 * 2025-03-10, a move to 2025-03-11 at 09:00-10:00 gives "明天 09:00-10:00", and one to 2025-03-16 at
 * 23:00 gives "03-16 23:00".
 */
function whenText({ plan_date, planned_time, end_time }: Reschedule, today: string): string {
  const days: Readonly<Record<string, string>> = { [today]: '今天', [addDays(today, 1)]: '明天' }
  const time = [planned_time ?? '全天', end_time].filter(Boolean).join('-')
  return `${days[plan_date] ?? shortDay(plan_date)} ${time}`
}

export function postponeChoices(task: PlanTask, now: number): PostponeChoice[] {
  if (task.status !== 'pending') return []
  const { date: today, time } = shanghaiNow(now)
  const minute = minutesOf(time)
  const start = minuteOf(task.planned_time)
  const end = minuteOf(task.end_time)
  // An end that isn't after the start gives no length, so the moved item then has a start but no
  // end.
  const length = start !== null && end !== null && end > start ? end - start : null
  // Comparing the dates as strings works because ISO dates sort in calendar order.
  const isFuture = task.plan_date > today
  const isPast = task.plan_date < today

  /** The item's new times if it starts at minute `from` of `day`; null if it would pass 23:59. */
  function at(day: string, from: number): Reschedule | null {
    // A 45-minute item moved to 23:20 would end at minute 1400 + 45 = 1445, past 1439, so that
    // choice is dropped.
    if (from + (length ?? 0) > LAST_MIN) return null
    const to = length === null ? null : clockOf(from + length)
    return { plan_date: day, planned_time: clockOf(from), end_time: to }
  }
  const sameTimes = (day: string): Reschedule => ({
    plan_date: day,
    planned_time: start === null ? null : clockOf(start),
    end_time: start === null || length === null ? null : clockOf(start + length),
  })

  const choices: (readonly [string, string, Reschedule | null])[] = []
  if (start !== null) {
    // Counts from the item's own start if that is still ahead, else from now. For a 09:00 item of
    // today at 10:20, max(540, 620) is 620, so 30 minutes leads to 10:50.
    const from = isFuture ? start : isPast ? minute : Math.max(start, minute)
    const day = isFuture ? task.plan_date : today
    for (const { key, label, minutes } of RELATIVE_STEPS)
      choices.push([key, label, at(day, from + minutes)])
  }
  const isBeforeTonight = start === null || isPast || start < TONIGHT_MIN
  if (!isFuture && minute < TONIGHT_MIN && isBeforeTonight)
    choices.push(['tonight', '今晚', at(today, TONIGHT_MIN)])
  // An earlier day's item can keep its times today only if it is all-day or its start hasn't
  // passed yet.
  if (isPast && (start === null || start > minute))
    choices.push(['today', '今天', sameTimes(today)])
  if (isFuture) choices.push(['next_day', '往后一天', sameTimes(addDays(task.plan_date, 1))])
  else choices.push(['tomorrow', '明天', sameTimes(addDays(today, 1))])

  const shown = choices.flatMap(([key, label, body]) =>
    body ? { key, label, body, when: whenText(body, today) } : [],
  )
  // From Monday 2025-03-10 this is 2025-03-17. An item already on that day or later gets no such
  // choice, as it wouldn't be postponed.
  const monday = mondayOf(addDays(today, 7))
  if (task.plan_date >= monday) return shown
  const body = sameTimes(monday)
  const when = `${shortDay(monday)} ${body.planned_time ?? '全天'}`
  return [...shown, { key: 'next_monday', label: '下周一', body, when }]
}
