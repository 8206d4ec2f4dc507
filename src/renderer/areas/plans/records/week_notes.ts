/** Daily notes: a plan in the morning, a summary in the evening. */
import { addDays, weekdayName } from '../../../../core/tools/days'
import { DASH } from '../../../../core/tools/numbers'
import { nonBlank, validEntries, obj } from '../../../../core/tools/readers'
import { shape, text, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

export type Half = 'morning' | 'evening'

/** Joins the mood keywords (情绪关键词) of a summary. */
export const moodOf = (value: unknown): string => validEntries(value, nonBlank).join('，')

const entryOf = shape(
  { date: nonBlank, kind: nonBlank },
  {
    filled: isTrue,
    plan_text: text,
    achievement: text,
    blocker: text,
    emotion_keywords: moodOf,
  },
)
export type WeekNote = Accepted<typeof entryOf>

export const weekNotesOf = (response: unknown): WeekNote[] =>
  validEntries(obj(response)?.items, entryOf)

/** Whether the service marks the note as filled in, or it has any text. */
export const isWritten = (note: WeekNote | undefined): boolean =>
  note !== undefined &&
  (note.filled ||
    [note.plan_text, note.achievement, note.blocker, note.emotion_keywords].some(Boolean))

export interface NoteDay {
  readonly date: string
  /** Such as 12-31 周四. */
  readonly name: string
  readonly morning: '已写' | '未填' | '未到'
  readonly evening: '已写' | '未填' | '未到'
  /** The text of the evening summary, or else of the morning plan. */
  readonly summary: string
  /** The obstacle named in the evening summary; empty if there was none. */
  readonly blocker: string
}

export interface NoteRules {
  readonly find: (date: string, half: Half) => WeekNote | undefined
  readonly summaryOf: (note: WeekNote) => string
  readonly isDue: (date: string, half: Half) => boolean
}

/** Texts that mean there was no blocker. */
const NO_BLOCKER = /^(无|没有|暂无)[。.！!]?$/

export const dayName = (day: string) => `${day.slice(5)} 周${weekdayName(day)}`

/** The seven days of the week that starts on `monday`. */
export function noteDays(monday: string, { find, summaryOf, isDue }: NoteRules): NoteDay[] {
  return Array.from({ length: 7 }, (_, at) => {
    const date = addDays(monday, at)
    const [morning, evening] = [find(date, 'morning'), find(date, 'evening')]
    const summarized = [evening, morning].find(isWritten)
    const stateOf = (note: WeekNote | undefined, half: Half) =>
      isWritten(note) ? '已写' : isDue(date, half) ? '未填' : '未到'
    return {
      date,
      name: dayName(date),
      morning: stateOf(morning, 'morning'),
      evening: stateOf(evening, 'evening'),
      summary: (summarized && summaryOf(summarized)) || DASH,
      blocker: (evening?.blocker ?? '').trim().replace(NO_BLOCKER, ''),
    }
  })
}
