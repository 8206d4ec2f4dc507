/** The plan items and daily notes of the user's subordinates for one week. */
import { companyShortName } from '../../../../core/companies'
import { addDays } from '../../../../core/tools/days'
import { validEntries, obj } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { planStatusText } from '../records/plan_texts'
import { noteDays } from '../records/week_notes'
import type { NoteDay, WeekNote } from '../records/week_notes'
import { planId, planTaskOf } from '../shared/plan_task'
import type { PlanTask } from '../shared/plan_task'

const memberOf = shape({ id: planId }, { person_no: text, name: text, company_id: text })
export type Member = Accepted<typeof memberOf>
export const membersOf = (response: unknown): Member[] =>
  validEntries(obj(response)?.items, memberOf)

export const companyOf = ({ company_id }: Member) => companyShortName(company_id, company_id)

export interface MemberTask extends PlanTask {
  readonly owner: string
}
export const memberTasksOf = (response: unknown): MemberTask[] =>
  validEntries(obj(response)?.items, (raw) => {
    const task = planTaskOf(raw)
    return task && { ...task, owner: text(obj(obj(raw)?.owner)?.name) }
  })

/**
 * One subordinate's week. `tasks` and `notes` are null if they failed to load; `tasksFailure` and
 * `notesFailure` have the reason.
 */
export interface MemberWeek {
  readonly tasks: readonly MemberTask[] | null
  readonly notes: readonly WeekNote[] | null
  readonly tasksFailure: string
  readonly notesFailure: string
}
export type MemberWeeks = ReadonlyMap<number, MemberWeek>

/** Whether the service marks the item as overdue, or it is still open after its day. */
export const isLate = ({ overdue, status, plan_date }: PlanTask, today: string): boolean =>
  overdue || (status === 'pending' && plan_date !== '' && plan_date < today)

export const stateOf = (task: PlanTask, today: string): string =>
  isLate(task, today) ? '已逾期' : planStatusText({ ...task, overdue: false })

const NO_DAY = '日期暂时看不到'
export const dayText = ({ plan_date }: PlanTask) => plan_date || NO_DAY
export const ownerText = ({ owner }: MemberTask) => owner || '姓名暂时没有这项数据'

export function memberDays(notes: readonly WeekNote[], monday: string, today: string): NoteDay[] {
  return noteDays(monday, {
    find: (date, half) => notes.findLast((note) => note.date === date && note.kind === half),
    summaryOf: ({ kind, plan_text, achievement, blocker, emotion_keywords }) =>
      kind === 'morning' ? plan_text : achievement || blocker || emotion_keywords,
    isDue: (date) => date <= today,
  })
}

/** The number of days of the week up to today. */
export const daysSoFar = (monday: string, today: string): number =>
  Array.from({ length: 7 }, (_, at) => addDays(monday, at)).filter((day) => day <= today).length

/**
 * The percentage of mornings up to today that have a plan. Null if there are no subordinates, some
 * notes haven't loaded, or the week hasn't begun.
 */
export function planRate(
  weeks: readonly (MemberWeek | undefined)[],
  monday: string,
  today: string,
): number | null {
  const due = weeks.length * daysSoFar(monday, today)
  if (due === 0) return null
  let written = 0
  for (const week of weeks) {
    if (!week?.notes) return null
    const days = memberDays(week.notes, monday, today)
    written += days.filter(({ date, morning }) => date <= today && morning === '已写').length
  }
  return Math.round((written * 100) / due)
}
