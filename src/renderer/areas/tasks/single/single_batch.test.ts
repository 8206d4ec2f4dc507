/*
 * Checks batch submitting and dropping through the real ticks and dialog form, with only the
 * requests replaced. `open` returns the batch together with `needsRecord` and `silent`, which a
 * test changes between two saves to decide how the next requests are answered. `sent` and
 * `recorded` then show which tasks were requested and in which order reloads and messages came.
 */
import { expect, test } from 'vitest'
import { okResponse, NO_RESPONSE, errorResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import { createTaskTicks } from '../task_list/task_ticks'
import { parsedTask } from '../task_list/testing'
import { createSingleBatch } from './single_batch'

function open() {
  const { deps, recorded } = createTestDeps()
  const sent: unknown[] = []
  // Ids that are refused with 422 until a test clears the set.
  const needsRecord = new Set([2])
  // The id whose request gets no response. No task has id 0, so at first all requests are
  // answered.
  const silent = { id: 0 }
  const mine = { owner_is_me: true, status: 'in_progress' }
  // Tasks 1 and 2 can be submitted but not dropped; task 3 can be dropped but not submitted.
  const tasks = [
    parsedTask(1, mine),
    parsedTask(2, mine),
    parsedTask(3, { ...mine, actions: ['drop'], reported: true }),
  ]
  const ticks = createTaskTicks({ tasks: () => tasks, rows: () => tasks, who: () => 'P1' })
  const send = async (id: unknown, body: unknown) => {
    sent.push([id, body])
    if (id === silent.id) return NO_RESPONSE
    return needsRecord.has(Number(id)) ? errorResponse(422, '先填客户联系记录') : okResponse()
  }
  const batch = createSingleBatch({
    ...deps,
    todos: { submit: send, drop: send },
    ticks,
    reload: () => recorded.push('reload'),
  })
  return { ...batch, ticks, sent, recorded, needsRecord, silent }
}

test('the batch dialog stays open after a refusal, and saving again sends only the refused tasks', async () => {
  const { open: openBatch, state, ticks, sent, recorded, needsRecord } = open()
  ticks.tick(new Set([1, 2, 3]))
  openBatch('submit')
  const form = state.opened?.form
  if (form) form.fields.note = ' 已办 '
  await form?.save()
  expect(form?.state).toMatchObject({ open: true, problem: '1 件没办成：先填客户联系记录' })
  // Task 1 succeeded and lost its tick. Task 3 was never sent, so it keeps its tick through both
  // saves.
  expect([...ticks.state.ticked]).toEqual([2, 3])

  needsRecord.clear()
  await form?.save()
  expect(sent).toEqual([1, 2, 2].map((id) => [id, { note: '已办' }]))
  // The list is reloaded after the refused save too, because task 1 was done by then. The message
  // counts only the last save, hence 1 and not 2.
  expect(recorded).toEqual(['reload', 'reload', 'success: 已提交 1 件'])
  expect([form?.state.open, [...ticks.state.ticked]]).toEqual([false, [3]])
})

test('a batch request without a response is reported as possibly done, not failed', async () => {
  const { open: openBatch, state, ticks, needsRecord, silent } = open()
  silent.id = 1
  ticks.tick(new Set([1, 2]))
  openBatch('submit')
  await state.opened?.form.save()
  const doubt = '1 件没有收到回应，可能已经办成，请先核对'
  expect(state.opened?.form.state.problem).toBe(`1 件没办成：先填客户联系记录；${doubt}`)
  needsRecord.clear()
  await state.opened?.form.save()
  // Task 1 still gets no response, so the doubt remains after task 2 has succeeded.
  expect(state.opened?.form.state.problem).toBe(doubt)
})

test('a second batch is refused while one runs, and a retry leaves out tasks that were ticked later', async () => {
  const { open: openBatch, state, ticks, sent } = open()
  ticks.tick(new Set([2]))
  openBatch('submit')
  const first = state.opened?.form
  // Not awaited, so that the second batch is saved while this one still runs.
  const saved = first?.save()
  ticks.tick(new Set([1, 2]))
  openBatch('submit')
  await state.opened?.form.save()
  expect(state.opened?.form.state).toMatchObject({ open: true, problem: '上一批还没办完，请稍候' })
  await saved
  await first?.save()
  // Task 1 is ticked by now, but the first form was opened for task 2 alone. The refused second
  // batch sent nothing.
  expect(sent.map((each) => (each as unknown[])[0])).toEqual([2, 2])
})

test('dropping tasks requires a reason, and only tasks that can be dropped are sent', async () => {
  const { open: openBatch, state, ticks, sent } = open()
  ticks.tick(new Set([1]))
  openBatch('drop')
  const save = async () => {
    await state.opened?.form.save()
    return state.opened?.form.state.problem
  }
  // The same text appears as the problem of the whole form and at the field `note`.
  expect([await save(), state.opened?.form.refusalOf('note')]).toEqual(
    Array(2).fill('写清为什么不办'),
  )
  if (state.opened) state.opened.form.fields.note = '重复了'
  expect(await save()).toBe('选中的件现在不能申请不做')
  ticks.tick(new Set([1, 3]))
  openBatch('drop')
  if (state.opened) state.opened.form.fields.note = '重复了'
  await save()
  // Task 1 is left out without an error, because task 3 can be dropped.
  expect(sent).toEqual([[3, { reason: '重复了', reason_code: 'other' }]])
})
