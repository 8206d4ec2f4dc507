/** The user's notes of one day, and an overview of its week. */
import { computed, reactive, shallowReactive, shallowRef } from 'vue'
import { addDays, mondayOf, shanghaiNow, weekOf } from '../../../../core/tools/days'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { appFailureText } from '../../../base/requests/status_text'
import type { FailureText } from '../../../base/requests/status_text'
import { isReadOnly } from '../../../base/roles'
import { weekNotesOf } from '../records/week_notes'
import type { Half, NoteDay } from '../records/week_notes'
import type { PlanApi } from '../shared/plan_api'
import { dayNoteOf, isSummedUp, reminderTimesOf, weekDays } from './day_note'
import { createNoteForm, createTimesForm } from './note_forms'
import type { NoteFormDeps, OpenForms } from './note_forms'

export interface NotesDeps extends ScreenDeps {
  /**
   * Includes the requests for saving, as `deps` is passed on to the forms as a whole.
   */
  readonly plans: NoteFormDeps['plans'] & Pick<PlanApi, 'daily' | 'notes' | 'schedule'>
  readonly forms: OpenForms
}

const about =
  (what: string): FailureText =>
  (failure) =>
    `${what}：${appFailureText(failure)}`

/**
 * Three separate loads feed this screen: the day's notes, the reminder times and the week. `days`
 * combines the last two with the current time, while the forms are opened from the loaded notes
 * and times. The forms live in `deps.forms`, not here, so they outlast this model.
 */
export function createNotes(deps: NotesDeps) {
  const { plans, person, now, forms } = deps
  /** The chosen day; null follows the current date. */
  const state = shallowReactive({ chosen: null as string | null })
  /** Updated with each load, as the client stays open for days. */
  const moment = shallowRef(shanghaiNow(now()))
  const updateMoment = () => void (moment.value = shanghaiNow(now()))
  const day = computed(() => state.chosen ?? moment.value.date)

  const note = createLoad({
    scope: () => ({ day: day.value }),
    async ask(scope) {
      updateMoment()
      const response = await plans.daily(scope.day)
      return readResponse(
        response,
        (data) => {
          const read = dayNoteOf(data)
          // Keeps the date that was asked for with its notes, so that `noteOff` can tell whether
          // they belong to the day now shown. A malformed response stays null.
          return read && { ...read, day: scope.day }
        },
        about('每日计划'),
      )
    },
  })
  const times = createLoad({
    ask: async () => readResponse(await plans.schedule(), reminderTimesOf, about('提醒时间')),
  })
  const week = createLoad({
    // The scope is the Monday rather than the day: stepping from 2026-03-03 to 2026-03-04 leaves
    // it at 2026-03-02.
    scope: () => ({ monday: mondayOf(day.value) }),
    async ask({ monday }) {
      updateMoment()
      return readResponse(await plans.notes(weekOf(monday)), weekNotesOf, about('本周填写情况'))
    },
  })

  const readOnly = computed(() => isReadOnly(person()))
  // Works before the loads are done: without notes, past days show as not filled in, and without
  // reminder times, today's missing notes are due all day.
  const days = computed(() =>
    weekDays(day.value, week.state.data ?? [], moment.value, times.state.data),
  )
  // Compares with the label that `weekDays` gives to a written note, so the two must change
  // together.
  const written = (half: Half) => days.value.filter((each) => each[half] === '已写').length
  const daysSoFar = computed(
    () => days.value.filter(({ date }) => date <= moment.value.date).length,
  )

  /**
   * Why the notes can't be edited. Saving overwrites both plan and summary, so both must have
   * loaded.
   */
  const noteOff = computed(() => {
    if (readOnly.value) return '当前是切换身份查看，不能记录'
    if (forms.note?.form.state.busy) return '正在保存刚才填写的内容'
    if (note.state.busy) return '正在取这一天的计划与总结'
    // Having data isn't enough: after a step to another day, the notes of the previous one may
    // still be held, and a form opened from them would show the wrong text.
    const hasLoaded = note.state.kind === 'ready' && note.state.data.day === day.value
    return hasLoaded ? null : '这一天的计划与总结还没取到，暂时不能记录'
  })
  const timesOff = computed(() => {
    if (readOnly.value) return '当前是切换身份查看，不能改提醒时间'
    if (forms.times?.form.state.busy) return '正在保存刚才填写的时间'
    return times.state.kind === 'ready' && !times.state.busy ? null : '提醒时间还没取到，暂时不能改'
  })

  function go(to: string) {
    // Must come before the comparison. If the client was left open past midnight, the old date
    // would otherwise still count as today, and choosing it would follow the new date instead.
    updateMoment()
    state.chosen = to === moment.value.date ? null : to
  }

  return reactive({
    note,
    times,
    week,
    day,
    today: computed(() => moment.value.date),
    isToday: computed(() => day.value === moment.value.date),
    days,
    readOnly,
    noteOff,
    timesOff,
    mornings: computed(() => written('morning')),
    evenings: computed(() => written('evening')),
    daysSoFar,
    /**
     * The number of days up to today without an evening summary. Summaries already written for
     * later days are subtracted, too.
     */
    missing: computed(() => Math.max(0, daysSoFar.value - written('evening'))),
    isSummedUp: computed(() => isSummedUp(note.state.data?.evening ?? null)),
    go,
    step: (by: number) => go(addDays(day.value, by)),
    goToday() {
      updateMoment()
      state.chosen = null
    },
    record(half?: Half) {
      const { data } = note.state
      if (noteOff.value !== null || data === null) return
      // Starts with the half that is likely to be missing: the evening once a plan has been
      // written, otherwise the morning. The caller's choice comes first.
      const first = half ?? (data.morning?.plan_text ? 'evening' : 'morning')
      // Uses the date stored with the notes, so text and date can't come from different days.
      forms.note = createNoteForm(data.day, data, deps, first)
    },
    setTimes() {
      if (timesOff.value === null && times.state.data)
        forms.times = createTimesForm(times.state.data, deps)
    },
    // `days` has rows even if the week failed to load, and they would show written notes as
    // missing. The load's text is therefore passed as the failure, which stops the export.
    exportWeek: () =>
      saveRows<NoteDay>(deps, {
        name: `早晚计划_${moment.value.date}`,
        rows: days.value,
        columns: [
          ['日期', ({ date }) => date],
          ['早计划', ({ morning }) => morning],
          ['晚总结', ({ evening }) => evening],
          ['一句话', ({ summary }) => summary],
        ],
        failureText: week.state.text,
      }),
  })
}
export type Notes = ReturnType<typeof createNotes>
