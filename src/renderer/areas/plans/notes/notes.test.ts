/*
 * Runs the notes model, its forms and the week's calculation against stubbed plan requests and a
 * clock that the tests can move. Most cases load a day, open a form through the model, save it,
 * and then compare the requests sent, the form's state and the messages shown. Loads are started
 * by hand, and a form opens only after its own load has succeeded, so the order of calls in each
 * test matters. A few tests call the day and week functions directly, without a model.
 */
import { expect, test } from 'vitest'
import { shallowReactive } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { weekNotesOf } from '../records/week_notes'
import { dayNoteOf, weekDays } from './day_note'
import type { OpenForms } from './note_forms'
import { createNotes } from './notes_model'

/**
 * Both the first day of its week and the current date in `open`, so stepping back by one day
 * leaves the week.
 */
const MONDAY = '2026-03-02'

/**
 * Builds a new model with its own forms for each test, so nothing typed in one test reaches
 * another. The stubs look up `responses` when they are called, so a test can replace an entry
 * after the model was created.
 */
function open() {
  const { deps, recorded, saved, world } = createTestDeps(
    personOf('operator'),
    `${MONDAY}T10:00+08:00`,
  )
  const sent: unknown[][] = []
  const responses = {
    daily: (day: string): ApiResult | Promise<ApiResult> =>
      okResponse({ date: day, morning: { plan_text: `${day} 的计划` }, evening: null }),
    morning: [] as ApiResult[],
    evening: [] as ApiResult[],
    notes: okResponse({ items: [] }),
    schedule: okResponse({ morning_time: '08:30:00', evening_time: null }),
  }
  const write =
    (half: 'morning' | 'evening') =>
    (...body: unknown[]) => {
      // Records the request before choosing its response, so refused requests are counted too.
      // Responses are taken from the queue in order, and an empty queue means success: one listed
      // error fails the first request and lets the retry through.
      sent.push([half, ...body])
      return Promise.resolve(responses[half].shift() ?? okResponse({}))
    }
  const forms: OpenForms = shallowReactive({ note: null, times: null })
  const model = createNotes({
    ...deps,
    forms,
    plans: {
      daily: (day) => Promise.resolve(responses.daily(day)),
      notes: () => Promise.resolve(responses.notes),
      schedule: () => Promise.resolve(responses.schedule),
      saveMorning: write('morning'),
      saveEvening: write('evening'),
      saveSchedule: (body) => {
        sent.push(['times', body])
        return Promise.resolve(okResponse({}))
      },
    },
  })
  return { model, forms, responses, sent, recorded, saved, world }
}

test('daily notes can be edited once their day has loaded, and are saved under its date', async () => {
  const { model, forms, responses, sent } = open()
  model.record()
  expect(forms.note).toBeNull()

  await model.note.load()
  // The chosen day is now 2026-03-03, which hasn't been loaded, so `record` must refuse although
  // the day before had been.
  model.step(1)
  model.record()
  expect(forms.note).toBeNull()

  await model.note.load()
  model.record('evening')
  expect(forms.note?.form.fields.plan).toBe('2026-03-03 的计划')
  // Leaves the day while its form is open. Both requests must still carry 2026-03-03, the date
  // that the form was opened for.
  model.step(-1)
  await forms.note?.form.save()
  expect(sent.map(([half, day]) => [half, day])).toEqual([
    ['morning', '2026-03-03'],
    ['evening', '2026-03-03'],
  ])

  responses.daily = () => errorResponse(500)
  await model.note.load()
  expect(model.noteOff).toContain('还没取到')
  // A successful response that can't be read as a day must block editing just as an error does, or
  // saving would replace notes that the user never saw.
  responses.daily = () => okResponse('rubbish')
  await model.note.load()
  expect(model.noteOff).toContain('还没取到')
})

test('daily notes are sent as typed, with the mood split into keywords and an empty follow-up as null', async () => {
  const { model, forms, sent, recorded } = open()
  await model.note.load()
  model.record()
  const fields = { plan: ' 发货 ', achievement: '发完 ', blocker: '', followup: '  ' }
  // Mixes a full-width comma, a comma with a space, and two spaces. Runs of separators count as
  // one, giving four keywords and no empty ones.
  Object.assign(forms.note?.form.fields ?? {}, fields, { mood: '充实，有点累, 忙  好' })
  await forms.note?.form.save()
  expect(sent).toEqual([
    ['morning', MONDAY, { plan_text: ' 发货 ' }],
    [
      'evening',
      MONDAY,
      {
        achievement: '发完 ',
        blocker: '',
        emotion_keywords: ['充实', '有点累', '忙', '好'],
        tomorrow_followup: null,
      },
    ],
  ])
  expect(recorded).toEqual(['success: 每日计划已保存'])
})

// The columns are the title, the queued morning and evening responses, the number of requests, and
// the start of the problem text. A failed plan stops after 1 request. A failed summary makes 3:
// the plan, the summary with its follow-up, and the retry without it. If that retry succeeds, the
// status of the first refusal decides the text: 422 means unsupported, 503 an outage.
test.each([
  ['the morning plan', [errorResponse(500)], [], 1, '早上计划没保存成（'],
  [
    'the evening summary',
    [],
    [errorResponse(500), errorResponse(500)],
    3,
    '早上计划已保存，晚上总结没保存（',
  ],
  [
    'a follow-up that the service does not support',
    [],
    [errorResponse(422)],
    3,
    '明天跟进暂时没有这项数据',
  ],
  ['a follow-up during an outage', [], [errorResponse(503)], 3, '明天跟进没保存成（'],
])(
  'the form for daily notes stays open after failing to save %s',
  async (_, morning, evening, requests, problem) => {
    const { model, forms, responses, sent } = open()
    await model.note.load()
    model.record()
    Object.assign(responses, { morning, evening })
    // The follow-up must be filled in: with a blank one, a successful retry counts as fully saved
    // and the form reports no problem.
    Object.assign(forms.note?.form.fields ?? {}, { followup: '问仓库' })
    await forms.note?.form.save()
    expect(sent).toHaveLength(requests)
    expect(forms.note?.form.state).toMatchObject({ open: true })
    expect(forms.note?.form.state.problem).toContain(problem)
    expect(forms.note?.form.fields.followup).toBe('问仓库')
  },
)

test('if saving daily notes fails after their screen was closed, the form is open again', async () => {
  const { model, forms, responses, recorded } = open()
  await model.note.load()
  model.record()
  responses.morning = [errorResponse(500)]
  // Not awaited, so that the form is closed while its request is still under way.
  const saving = forms.note?.form.save()
  forms.note?.form.close()
  expect(model.noteOff).toContain('正在保存')
  await saving
  expect(forms.note?.form.state.open).toBe(true)
  expect(recorded).toHaveLength(1)
})

test('reminder times can be cleared, and cannot be edited until they have loaded', async () => {
  const { model, forms, responses, sent } = open()
  model.setTimes()
  expect(forms.times).toBeNull()
  await model.times.load()
  model.setTimes()
  // The seconds are cut off, so 08:30:00 becomes 08:30, and a missing time becomes an empty field.
  expect(forms.times?.form.fields).toEqual({ morning: '08:30', evening: '' })
  // An empty time is valid and means no reminder, but 晚上 is not a time, so the form refuses before
  // sending anything.
  Object.assign(forms.times?.form.fields ?? {}, { morning: '', evening: '晚上' })
  await forms.times?.form.save()
  expect(sent).toEqual([])
  Object.assign(forms.times?.form.fields ?? {}, { evening: '21:00' })
  await forms.times?.form.save()
  expect(sent).toEqual([['times', { morning_time: null, evening_time: '21:00' }]])

  responses.schedule = errorResponse(500)
  await model.times.load()
  expect(model.timesOff).toContain('还没取到')
})

test("today's missing plan or summary counts as due once its reminder time has passed", () => {
  const notes = weekNotesOf({
    items: [
      { date: MONDAY, kind: 'evening', blocker: '缺纸箱' },
      { date: MONDAY, kind: 'evening', achievement: '后来的' },
    ],
  })
  // 2026-03-08 is the Sunday of the week that starts on `MONDAY`, so index 1 is 2026-03-03, the
  // current date in this case.
  const at = (time: string, evening: string | null = '21:00') =>
    weekDays('2026-03-08', notes, { date: '2026-03-03', time }, { morning: '08:30', evening })[1]
  expect(at('08:00')).toMatchObject({ morning: '未到', evening: '未到' })
  // The reminder time itself already counts as passed.
  expect(at('08:30')).toMatchObject({ morning: '未填', evening: '未到' })
  expect(at('08:00', null)).toMatchObject({ evening: '未填' })
  // Of two summaries for the same day, the first one listed is used. It has no achievement, so its
  // blocker becomes the one-line summary.
  expect(weekDays(MONDAY, notes, { date: MONDAY, time: '09:00' }, null)[0]).toMatchObject({
    evening: '已写',
    summary: '缺纸箱',
    blocker: '缺纸箱',
  })
})

test.each([
  ['supported on a day without notes', { morning: null, evening: null }, true],
  ['unsupported if the notes lack the field', { morning: { plan_text: '' }, evening: null }, false],
  [
    'supported if a note has the field, even if empty',
    { morning: {}, evening: { tomorrow_followup: null } },
    true,
  ],
])('follow-ups for the next day count as %s', (_, response, hasFollowup) => {
  expect(dayNoteOf(response)?.hasFollowup).toBe(hasFollowup)
})

test('a week of notes that failed to reload is not exported', async () => {
  const { model, responses, recorded, saved } = open()
  await model.week.load()
  // The first load succeeded, so this checks that rows from before the failure aren't saved as if
  // they were current.
  responses.notes = errorResponse(500)
  await model.week.load()
  model.exportWeek()
  expect(recorded).toEqual(['error: 本周填写情况：数据服务暂时不可用'])
  expect(saved).toEqual([])
})

test('the notes screen follows the current date, but keeps a chosen day', async () => {
  const { model, world } = open()
  await model.note.load()
  model.step(-1)
  // A week passes while the client stays open. The next load updates `today`, but the day chosen
  // by stepping back stays.
  world.now = Date.parse('2026-03-09T08:00+08:00')
  await model.note.load()
  expect([model.day, model.today]).toEqual(['2026-03-01', '2026-03-09'])
  model.goToday()
  expect(model.day).toBe('2026-03-09')
})
