/** The forms for a day's notes and for their reminder times. */
import { shallowReactive } from 'vue'
import { isClock } from '../../../../core/tools/clocks'
import { shanghaiDate } from '../../../../core/tools/days'
import { registerUnsentText } from '../../../base/leave_guards'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { registerReset } from '../../../base/resets'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal } from '../../../kit/dialogs/form'
import { planFailureText } from '../records/plan_texts'
import type { Half } from '../records/week_notes'
import type { PlanApi } from '../shared/plan_api'
import type { DayNote, ReminderTimes } from './day_note'

export interface NoteFormDeps extends Pick<ScreenDeps, 'toast' | 'who' | 'now'> {
  readonly plans: Pick<PlanApi, 'saveMorning' | 'saveEvening' | 'saveSchedule'>
}

interface NoteFields {
  plan: string
  achievement: string
  blocker: string
  mood: string
  followup: string
}

const NO_FOLLOWUP = '明天跟进暂时没有这项数据，其余内容已保存；这项功能还没开通。'
const isOutage = (status: number) => status === 0 || status >= 500

/**
 * The form for a day's plan and summary. It saves to the day that it was opened for, even if the
 * screen shows another day by then.
 */
export function createNoteForm(
  day: string,
  note: DayNote,
  { plans, toast, who, now }: NoteFormDeps,
  first: Half,
) {
  const form = createForm<NoteFields>(
    {
      plan: note.morning?.plan_text ?? '',
      achievement: note.evening?.achievement ?? '',
      blocker: note.evening?.blocker ?? '',
      mood: note.evening?.emotion_keywords ?? '',
      followup: note.evening?.tomorrow_followup ?? '',
    },
    {
      who,
      // Called if saving fails after the screen was closed. The form is then open again, with its
      // text, when the user returns to the screen.
      toast: {
        ...toast,
        error(why) {
          toast.error(why)
          form.state.open = true
        },
      },
      async save(fields, { isSame }): Promise<string | Refusal<NoteFields> | null> {
        const morning = await plans.saveMorning(day, { plan_text: fields.plan })
        if (!morning.ok)
          return writeFailureText(morning, `早上计划没保存成（${planFailureText(morning)}）`)
        if (!isSame()) return null
        const { achievement, blocker } = fields
        const emotion_keywords = fields.mood.split(/[,，\s]+/).filter(Boolean)
        const summary = { achievement, blocker, emotion_keywords }
        const tomorrow_followup = fields.followup.trim() || null
        const evening = await plans.saveEvening(day, { ...summary, tomorrow_followup })
        if (evening.ok || !isSame()) return null

        // A service that doesn't support follow-ups refuses the whole request. Retry without the
        // follow-up.
        const retried = await plans.saveEvening(day, summary)
        if (!retried.ok)
          return `早上计划已保存，晚上总结没保存（${planFailureText(evening.error ? evening : retried)}）`
        if (tomorrow_followup === null) return null
        const text = isOutage(evening.status)
          ? `明天跟进没保存成（${planFailureText(evening)}），其余内容已保存`
          : NO_FOLLOWUP
        return { text, fields: ['followup'] }
      },
      done: () => toast.success('每日计划已保存'),
    },
  )
  return Object.freeze({ day, first, form, isToday: day === shanghaiDate(0, now()) })
}
export type NoteForm = ReturnType<typeof createNoteForm>

interface TimeFields {
  morning: string
  evening: string
}

const INVALID_TIME: Readonly<Record<Half, string>> = {
  morning: '早上的时间没看懂，例如 8:30',
  evening: '晚上的时间没看懂，例如 18:00',
}

export function createTimesForm(times: ReminderTimes, { plans, toast, who }: NoteFormDeps) {
  const form = createForm<TimeFields>(
    { morning: times.morning ?? '', evening: times.evening ?? '' },
    {
      who,
      toast,
      async save(fields): Promise<string | Refusal<TimeFields> | null> {
        for (const half of ['morning', 'evening'] as const)
          if (fields[half] !== '' && !isClock(fields[half]))
            return { text: INVALID_TIME[half], fields: [half] }
        const response = await plans.saveSchedule({
          morning_time: fields.morning || null,
          evening_time: fields.evening || null,
        })
        return response.ok
          ? null
          : writeFailureText(response, `提醒时间没保存成（${planFailureText(response)}）`)
      },
      done: () => toast.success('提醒时间已保存'),
    },
  )
  return Object.freeze({ form })
}
export type TimesForm = ReturnType<typeof createTimesForm>

export interface OpenForms {
  note: NoteForm | null
  times: TimesForm | null
}

/** Kept outside the screen: a reminder can open another screen, and typed text must not be lost. */
export const openForms: OpenForms = shallowReactive({ note: null, times: null })
registerReset(() => Object.assign(openForms, { note: null, times: null }))
const isUnsaved = (opened: NoteForm | TimesForm | null) =>
  opened?.form.state.open === true && opened.form.isUnsaved()
registerUnsentText('写了一半的计划或总结', () => isUnsaved(openForms.note))
registerUnsentText('还没保存的提醒时间', () => isUnsaved(openForms.times))
