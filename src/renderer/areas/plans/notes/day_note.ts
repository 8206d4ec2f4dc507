/** A day's morning plan and evening summary, and the week around that day. */
import { mondayOf } from '../../../../core/tools/days'
import { nonBlank, obj } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { moodOf, noteDays } from '../records/week_notes'
import type { Half, NoteDay, WeekNote } from '../records/week_notes'

const halfOf = shape(
  {},
  {
    plan_text: text,
    achievement: text,
    blocker: text,
    emotion_keywords: moodOf,
    tomorrow_followup: text,
    greeting: nonBlank,
  },
)
export type HalfNote = Accepted<typeof halfOf>

export interface DayNote {
  readonly morning: HalfNote | null
  readonly evening: HalfNote | null
  /** Whether the service supports follow-ups for the next day (明天跟进). */
  readonly hasFollowup: boolean
}

/** Null for a malformed response: saving an empty day would overwrite what the service has. */
export function dayNoteOf(response: unknown): DayNote | null {
  const day = obj(response)
  if (!day) return null
  const halves = [obj(day.morning), obj(day.evening)].filter((half) => half !== null)
  return {
    morning: halfOf(day.morning),
    evening: halfOf(day.evening),
    hasFollowup: halves.length === 0 || halves.some((half) => 'tomorrow_followup' in half),
  }
}

export const isSummedUp = (evening: HalfNote | null): evening is HalfNote =>
  evening !== null &&
  [evening.achievement, evening.blocker, evening.emotion_keywords, evening.tomorrow_followup].some(
    Boolean,
  )

/** When the service reminds the user of each note, as HH:MM; null for no reminder. */
export type ReminderTimes = Readonly<Record<Half, string | null>>

const clockOf = (value: unknown) => nonBlank(value)?.slice(0, 5) ?? null
export function reminderTimesOf(response: unknown): ReminderTimes | null {
  const times = obj(response)
  return times && { morning: clockOf(times.morning_time), evening: clockOf(times.evening_time) }
}

export interface Moment {
  readonly date: string
  readonly time: string
}

/**
 * The days of the week around `day`. If today's plan or summary is missing, it counts as due (未填)
 * once its reminder time has passed; without a reminder time, it is due all day.
 */
export const weekDays = (
  day: string,
  notes: readonly WeekNote[],
  now: Moment,
  times: ReminderTimes | null,
): NoteDay[] =>
  noteDays(mondayOf(day), {
    find: (date, half) => notes.find((note) => note.date === date && note.kind === half),
    summaryOf: ({ achievement, blocker, plan_text }) => achievement || blocker || plan_text,
    isDue: (date, half) =>
      date === now.date ? (times?.[half] ?? '') <= now.time : date < now.date,
  })
