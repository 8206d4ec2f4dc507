/*
 * Exercises the frequent questions, the scheduled questions and the form that adds a schedule.
 * open creates the model with mocked service calls and loads both lists before a test begins, so
 * call counts include that first load. Confirmed actions run at once and leave their outcome in
 * results, which also shows whether a dialog was opened at all. The form is tested on its own,
 * with its own deps.
 */
import { expect, test, vi } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import type { Question } from '../../../kit/dialogs/confirm'
import { createQuestions } from './questions_model'
import { createScheduleForm } from './schedule_form'
import { rhythmOf } from './schedules'

/**
 * IDs may be numbers or strings. The second question asks about gross profit and is withheld from
 * operators.
 */
const QUICK = [
  { id: 1, title: '昨天经营情况', question: '昨天怎么样' },
  { id: 'q2', title: '先看什么', question: '毛利掉在哪' },
]
const SCHEDULES = [
  { id: 5, question: '看订单', freq: 'weekly', weekday: 5, time: '09:00' },
  { id: 6, question: '看退货', freq: 'weekly', weekday: 9, time: '10:30' },
  { id: 7, question: '看花费', freq: 'daily', time: '18:00' },
]

async function open(me = personOf('operator')) {
  const { deps, world, recorded, saved } = createTestDeps(me)
  const ai = {
    quick: vi.fn(() => Promise.resolve(okResponse({ items: QUICK }))),
    schedules: vi.fn(() => Promise.resolve(okResponse({ items: SCHEDULES }))),
    removeSchedule: vi.fn(() => Promise.resolve(okResponse())),
  }
  const askAssistant = vi.fn()
  /** The results of the confirmed actions: null for success, else the error in the dialog. */
  const results: (string | null | undefined)[] = []
  const ask = async (question: Question) => {
    // Yields null on success, a text on failure, and undefined if the question has no action.
    const problem = await question.run?.()
    results.push(problem)
    return problem === null
  }
  const model = createQuestions({ ...deps, ai, ask, askAssistant })
  await Promise.all([model.quick.load(), model.schedules.list.load()])
  return { model, ai, askAssistant, results, world, recorded, saved }
}

test('a frequent question is passed to the assistant, and operators see none about profits', async () => {
  const { model, askAssistant } = await open()
  expect(model.offered.map(({ id }) => id)).toEqual([1])
  // askNow is passed without its object, so it must not depend on `this`.
  model.offered.forEach(model.askNow)
  expect(askAssistant).toHaveBeenCalledExactlyOnceWith('昨天怎么样')
  expect((await open(personOf('hq'))).model.offered).toHaveLength(2)
})

test('one malformed frequent question makes the whole list fail', async () => {
  const { model, ai } = await open()
  // Drops the list that open has loaded; a failed reload could otherwise leave it in place.
  model.quick.reset()
  // The title is blank, which makes the third question malformed.
  ai.quick.mockResolvedValueOnce(okResponse({ items: [...QUICK, { id: 3, title: ' ' }] }))
  await model.quick.load()
  expect(model.offered).toEqual([])
  expect(model.quick.state.text).toBe('数据服务暂时不可用，常用问题内容不完整')
})

test('the export has only the scheduled questions that match the search, with 每周五 instead of 周五', async () => {
  const { model, saved } = await open()
  expect(model.schedules.rows.map(rhythmOf)).toEqual(['周五', '每周（日期暂未提供）', '每天'])
  // The spaces around the word are ignored.
  model.schedules.state.word = ' 订单 '
  model.schedules.exportRows()
  expect(saved[0]?.[0]).toBe('定时问题_2026-03-02.csv')
  // The last four columns have no data from the service, but keep their place in the file.
  expect(saved[0]?.[2]).toEqual(['看订单', '每周五', '09:00', ...Array<string>(4).fill('暂未提供')])
  model.schedules.state.word = '没有这个词'
  expect(model.schedules.canExport).toBe(false)
})

test('a scheduled question is removed only after the service has deleted it', async () => {
  const { model, ai, results, world, recorded } = await open()
  const { schedules } = model
  const [first] = schedules.rows
  if (!first) throw new Error('no schedule')
  ai.removeSchedule.mockResolvedValueOnce(errorResponse(500))
  await schedules.remove(first)
  // The service's failure becomes the text in the dialog, and the row stays.
  expect(results).toEqual(['数据服务暂时不可用，请稍后重试'])
  expect(schedules.rows).toHaveLength(3)

  // Prepares the reload that follows a successful deletion.
  ai.schedules.mockResolvedValueOnce(okResponse({ items: SCHEDULES.slice(1) }))
  await schedules.remove(first)
  expect(ai.removeSchedule).toHaveBeenLastCalledWith(5)
  expect(schedules.rows).toHaveLength(2)
  // One load by open and one after the successful deletion; the failed one caused no reload.
  expect(ai.schedules).toHaveBeenCalledTimes(2)
  expect(recorded).toEqual(['success: 已取消这条定时问题'])

  // The person is looked up again on each removal, so losing write access takes effect at once. No
  // dialog opens, and results keeps its two entries.
  world.me = personOf('operator', { read_only: true })
  await schedules.remove(first)
  expect(results).toHaveLength(2)
})

test('a new scheduled question needs a text, and has a weekday only if it is weekly', async () => {
  const { deps, recorded } = createTestDeps()
  const addSchedule = vi.fn(() => Promise.resolve(okResponse()))
  const added = vi.fn()
  const form = createScheduleForm({ ...deps, ai: { addSchedule }, added })
  form.fields.question = '  '
  await form.save()
  expect(form.refusalOf('question')).toBe('先写下要定时问的问题')

  // The weekday is set while the form is still daily, so it must be left out of the request.
  Object.assign(form.fields, { question: ' 看订单 ', weekday: 3 })
  await form.save()
  expect(addSchedule).toHaveBeenLastCalledWith({ question: '看订单', freq: 'daily', time: '09:00' })
  form.fields.freq = 'weekly'
  // The fields are kept after saving, so the same question is sent again, now with its weekday.
  await form.save()
  expect(addSchedule).toHaveBeenLastCalledWith(expect.objectContaining({ weekday: 3 }))
  // The blank question was refused before any request, so it doesn't count.
  expect(added).toHaveBeenCalledTimes(2)
  expect(recorded).toContain('success: 已保存定时问题')
})
