/*
 * Keeps each person's morning and evening notes in memory, in two maps whose keys are days,
 * together with the two times of the person's schedule. A store starts with sample notes, and the
 * routes then read and replace entries in it. `between` is returned next to the routes, because
 * the member routes call it with a colleague as the viewer.
 */
import { isClock } from '../../../../src/core/tools/clocks'
import { addDays, isoDate, weekdayOf } from '../../../../src/core/tools/days'
import { validEntries, str } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import { createPerViewer, personKey } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { createRandom, seedOf } from '../../data/random'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { dayOf, stamp } from '../../time'
import { EVENINGS, MORNINGS } from './day_samples'

type Note = Rec & { readonly greeting?: string }

const KINDS = ['morning', 'evening'] as const
/**
 * The last day may be at most 62 days after the first, so the longest range has 63 days and gives
 * 126 items.
 */
const MOST_DAYS = 62

/**
 * Null and an empty string both mean that no time is set. Anything else has to pass `isClock`.
 */
const timeOf = (value: unknown) => {
  if (value === null || value === '') return null
  if (!isClock(value)) throw new Refusal(422, '时间写成 08:30 这样')
  return value
}

const dateOf = (text: string | null) => {
  const day = isoDate(text)
  if (!day) throw new Refusal(422, '日期写成 2026-10-26 这样')
  return day
}

/**
 * Whether a note has a plan, an achievement or a blocker. Clients save the morning and the evening
 * note together, even if one of them is empty.
 */
const isFilled = (note: Note | undefined) =>
  [note?.plan_text, note?.achievement, note?.blocker].some(Boolean)

/**
 * Splits at the full-width comma: '充实，有点累' gives two words. Empty parts are dropped, so a blank
 * text gives an empty list.
 */
const wordsOf = (text: string) => text.split('，').filter(Boolean)

/** People's daily notes: a plan in the morning and a summary in the evening. */
export function createDayNotes(now: () => number) {
  /**
   * Sample notes of three weeks. Some people write nearly every day, others often forget; nobody
   * writes on Sundays.
   */
  const storeOf = createPerViewer(({ self }) => {
    const today = dayOf(now())
    // The seed depends only on the name, so a person gets the same sequence of draws whenever the
    // store is built.
    const random = createRandom(seedOf(`${self.name}早晚`))
    // The chance of a morning note, between 0.6 and 1. The chance of an evening note is 0.1 lower.
    const care = random.integer(6, 10) / 10
    const mornings = new Map<string, Note>()
    const evenings = new Map<string, Note>()
    for (let ago = 20; ago >= 0; ago -= 1) {
      const day = addDays(today, -ago)
      const sent = { sent_at: null, updated_at: stamp(now()) }
      const plan_text = random.pick(MORNINGS)
      const [achievement, blocker, words, followup] = random.pick(EVENINGS)
      const [isPlanned, isSummed] = [random.happens(care), random.happens(care - 0.1)]
      // This check comes after the draws, so a Sunday uses up its draws like any other day and
      // doesn't shift those of the days that follow.
      if (weekdayOf(day) === 0) continue
      if (isPlanned) mornings.set(day, { ...sent, plan_text, greeting: '早上好，先办最急的一件。' })
      // Today has no evening sample yet, because `ago` is 0 in the last round.
      if (isSummed && ago > 0)
        evenings.set(day, {
          ...sent,
          achievement,
          blocker,
          emotion_keywords: wordsOf(words),
          tomorrow_followup: followup || null,
          greeting: '辛苦了，早点休息。',
        })
    }
    return {
      schedule: { morning_time: '08:45', evening_time: '18:00' } as Rec,
      morning: mornings,
      evening: evenings,
    }
  }, personKey)

  /** The morning and evening notes of each day in a range. */
  function between(viewer: Viewer, query: URLSearchParams) {
    const store = storeOf(viewer)
    const [from, to] = [dateOf(query.get('from')), dateOf(query.get('to'))]
    // Days are compared as text, which works because year, month and day have a fixed width and
    // stand in this order.
    if (to < from || to > addDays(from, MOST_DAYS)) throw new Refusal(422, '日期范围太长')
    const items: Rec[] = []
    for (let date = from; date <= to; date = addDays(date, 1))
      for (const kind of KINDS) {
        const note = store[kind].get(date)
        // A day without a note still gives an item: spreading undefined adds no fields, and
        // `filled` is false. A week therefore always gives 14 items.
        items.push({ date, kind, filled: isFilled(note), ...note })
      }
    return { items }
  }

  // Replaces the stored note instead of merging into it, so the `greeting` of a sample is gone
  // after the first save. A malformed date is refused before anything is stored.
  function write(viewer: Viewer, kind: 'morning' | 'evening', date: string, fields: Rec) {
    const note = { ...fields, updated_at: stamp(now()), sent_at: null }
    storeOf(viewer)[kind].set(dateOf(date), note)
    return note
  }

  // Saving the schedule checks both times before the assignment, so one bad time leaves the old
  // schedule in place. The route for a single day calls `dateOf` first, and only then uses the
  // text as a key.
  const routes: Routes<Call> = {
    'GET /api/plan/schedule': ({ viewer }) => storeOf(viewer).schedule,

    'PUT /api/plan/schedule': ({ viewer, body }) =>
      (storeOf(viewer).schedule = {
        morning_time: timeOf(body.morning_time),
        evening_time: timeOf(body.evening_time),
      }),

    'GET /api/plan/daily': ({ viewer, query }) => between(viewer, query),

    'GET /api/plan/daily/:date': ({ viewer }, date = '') => ({
      date: dateOf(date),
      morning: storeOf(viewer).morning.get(date) ?? null,
      evening: storeOf(viewer).evening.get(date) ?? null,
    }),

    'PUT /api/plan/daily/:date/morning': ({ viewer, body }, date = '') =>
      write(viewer, 'morning', date, { plan_text: str(body.plan_text) ?? '' }),

    'PUT /api/plan/daily/:date/evening': ({ viewer, body }, date = '') =>
      write(viewer, 'evening', date, {
        achievement: str(body.achievement) ?? '',
        blocker: str(body.blocker) ?? '',
        emotion_keywords: validEntries(body.emotion_keywords, str),
        tomorrow_followup: str(body.tomorrow_followup),
      }),
  }

  return Object.freeze({ routes, between })
}

export type DayNotes = ReturnType<typeof createDayNotes>
