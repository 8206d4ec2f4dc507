import { expect, test } from 'vitest'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, NO_RESPONSE, errorResponse } from '../../../../shared/testing'
import { openMyLists, rawRow, rawTask } from './testing'

const WAITS = { requires_confirmation: true, batch_decision: 'pending' }

/**
 * Rows 11, 12 and 13 belong to list 1 and row 21 to list 2. Row 12 still awaits confirmation and
 * row 13 has a rule of its own, so the ticked ids decide which case a test covers.
 */
async function openBatch(mode: 'done' | 'skip', ticked: readonly number[]) {
  const screen = openMyLists('branch_boss')
  screen.service.rows = {
    1: [
      rawRow(11),
      rawRow(12, { requires_confirmation: true, tasks: [rawTask(12, WAITS)] }),
      rawRow(13, { tasks: [rawTask(13, { rule_id: 'stale' })] }),
    ],
    2: [rawRow(21)],
  }
  await screen.load()
  screen.rowChoice.tick(ticked)
  const open = async () => {
    screen.handling.openBatch(mode)
    // Opening returns nothing to wait for, so two microtask turns let promises that settle at once
    // finish before the form is used.
    await Promise.resolve()
    await Promise.resolve()
    const { batch } = screen.handling.state
    if (batch === null) throw new Error('no dialog')
    return batch.form
  }
  const writes = () => screen.sent.filter(([name]) => name === 'handle' || name === 'skip')
  return { ...screen, open, writes }
}

test('the batch dialog warns about rows that need a result for each customer', async () => {
  const { load, open, service, handling, rowChoice } = await openBatch('done', [])
  // Only row 21 needs a recall, so of the two ticked rows the warning counts one. The rows must be
  // replaced before the reload, which brings them to the screen.
  service.rows[2] = [rawRow(21, { tasks: [rawTask(21, { need_recall: true })] })]
  await load()
  rowChoice.tick([11, 21])
  await open()
  expect(handling.state.batch?.warning).toContain('其中 1 行')
})

test('a batch sends one request per list and reports rows that await confirmation', async () => {
  const { recorded, open, service, writes } = await openBatch('done', [11, 12, 21])
  const form = await open()
  form.fields.note = ' 办好了 '
  await form.save()
  // Row 12 is ticked but not sent, and the note arrives without its outer spaces.
  expect(writes()).toEqual([
    ['handle', 1, [11], { result: '办好了' }],
    ['handle', 2, [21], { result: '办好了' }],
  ])
  // Two requests lead to a single change notice, so the screens reload once per batch and not once
  // per list.
  expect([form.state.open, recorded, service.changes]).toEqual([
    false,
    ['info: 后台实际办理 2 项任务；另有 1 行现在不能办理，候选行请先整批确认'],
    1,
  ])
})

test('a batch requires the fields of its rule, and refuses rows with different rules', async () => {
  const { open, rowChoice, service, writes } = await openBatch('done', [13])
  const fields = [{ key: 'way', label: '怎么处理', type: 'single', required: true }]
  service.overrides.ruleForms = () => okResponse({ stale: { title: '', fields } })
  const form = await open()
  await form.save()
  expect(form.state.problem).toBe('请补齐：怎么处理')
  form.fields.rule = { way: 'clear' }
  await form.save()
  // The first write is the one with the filled form, which shows that the save with the missing
  // field sent nothing. The note may stay empty here.
  expect(writes()[0]).toEqual(['handle', 1, [13], { result: '', form_values: { way: 'clear' } }])

  rowChoice.tick([11, 13])
  const mixed = await open()
  await mixed.save()
  expect(mixed.state.problem).toBe('不同规则的行请分开办理')
})

// The last value is the expected number of change notices: 1 where the rows may have changed
// elsewhere, 0 for the other failures.
test.each([
  ['a response without a count', () => okResponse({}), '后台未返回实际办理数量，请刷新核对', 0],
  // A colleague may have handled the rows already, so they are reloaded.
  [
    'a response with a count of 0',
    () => okResponse({ handled_tasks: 0 }),
    '后台没有办理任何任务，请核对后再试',
    1,
  ],
  ['a refusal', () => errorResponse(409, '这些行已经有人办了'), '这些行已经有人办了', 1],
  ['a failure without a reason', () => errorResponse(500), '批量办理没成功', 0],
  ['a missing response', () => NO_RESPONSE, '1 次提交没有收到回应，可能已经办成，请先核对', 0],
])('%s keeps the batch dialog open with a message', async (_, respond, text, changes) => {
  const { open, service } = await openBatch('done', [11])
  service.overrides.handle = respond
  const form = await open()
  await form.save()
  expect([form.state.open, form.state.problem, service.changes]).toEqual([true, text, changes])
})

test('after a partial failure the dialog shows why, and only failed rows stay ticked', async () => {
  const { open, rowChoice, service } = await openBatch('done', [11, 21])
  // List 1 is refused, while `undefined` leaves list 2 to the service's usual response. One of two
  // requests fails, and the text counts the one task handled.
  service.overrides.handle = (list: number) =>
    list === 1 ? errorResponse(422, '先选一个跟进结果') : undefined
  const form = await open()
  await form.save()
  expect([form.state.problem, service.changes]).toEqual([
    '有 1 次提交没成功，后台已办理 1 项任务：先选一个跟进结果',
    1,
  ])
  // Row 21 was handled and loses its tick; row 11 keeps it, so saving again can't handle row 21
  // twice.
  expect(rowChoice.selected.map(({ row }) => row.id)).toEqual([11])
})

test('batch requests without a response are reported as possibly done, not as failed', async () => {
  const { open, rowChoice, service } = await openBatch('done', [11, 21])
  service.overrides.handle = (list: number) => (list === 1 ? NO_RESPONSE : undefined)
  const form = await open()
  await form.save()
  expect(form.state.problem).toBe(
    '后台已办理 1 项任务；1 次提交没有收到回应，可能已经办成，请先核对',
  )
  rowChoice.tick([11, 21])
  // Now list 2 is refused as well, so the text has to join both outcomes: one failed request with
  // its reason, and one without a response.
  service.overrides.handle = (list: number) =>
    list === 1 ? NO_RESPONSE : errorResponse(422, '先填结果')
  const other = await open()
  await other.save()
  expect(other.state.problem).toBe(
    '有 1 次提交没成功，后台已办理 0 项任务：先填结果；1 次提交没有收到回应，可能已经办成，请先核对',
  )
})

// All three outcomes expect one change notice, as even a failed confirmation can mean that the
// list has changed.
test.each([
  ['error: 这份清单已经确认过了', errorResponse(409, '这份清单已经确认过了')],
  ['error: 没有收到回应，可能已经办成，请先核对', NO_RESPONSE],
  ['success: 已整批确认', okResponse()],
])('confirming a list reloads the screens and shows "%s"', async (message, response) => {
  const { choice, load, handling, recorded, service } = openMyLists('branch_boss')
  await load()
  choice.choose(choice.latest[0] ?? null)
  service.overrides.confirm = () => response
  await handling.confirmList()
  expect([recorded, service.changes]).toEqual([[message], 1])
})

test('rows ticked during a batch are not added to it, and a second batch is refused', async () => {
  const { handling, recorded, open, rowChoice, service, writes } = await openBatch('done', [11])
  // Holds the requests open, so that the test decides when the first batch ends.
  const resolvers: ((response: ApiResult) => void)[] = []
  service.overrides.handle = () => new Promise((resolve) => resolvers.push(resolve))
  const first = await open()
  const saved = first.save()
  await expect.poll(() => resolvers).toHaveLength(1)
  // Closing the dialog doesn't cancel the request, so the first batch still blocks the second.
  first.close()
  rowChoice.tick([11, 21])
  expect(handling.batchDisabledReason()).not.toBeNull()
  const second = await open()
  second.fields.note = '下一批'
  await second.save()
  expect([second.state.open, second.state.problem]).toEqual([true, '上一批还没办完，请稍候'])

  // Retrying the first batch, which was closed and then failed, sends only its own rows.
  resolvers[0]?.(errorResponse(500))
  // The first attempt must end before the retry, which would otherwise be refused as still
  // running.
  await saved
  service.overrides = {}
  await first.save()
  expect(writes().map(([, list, tasks]) => [list, tasks])).toEqual([
    [1, [11]],
    [1, [11]],
  ])
  // Row 21, ticked while the batch ran, keeps its tick because it was never part of it.
  expect([rowChoice.selected.map(({ row }) => row.id), recorded.at(-1)]).toEqual([
    [21],
    'success: 后台实际办理 1 项任务',
  ])
})

test('marking rows as 不做 requires a reason and sends one request per row', async () => {
  const { recorded, open, writes } = await openBatch('skip', [11, 12, 21])
  const form = await open()
  await form.save()
  expect(form.state.problem).toBe('写清不办的原因')
  form.fields.note = '不值得'
  await form.save()
  // Unlike handling, which sends an array of ids per list, skipping names a single row in each
  // request.
  expect(writes().map(([, list, row]) => [list, row])).toEqual([
    [1, 11],
    [2, 21],
  ])
  expect(recorded).toEqual([
    'info: 后台实际定为不做 2 项任务；另有 1 行现在不能办理，候选行请先整批确认',
  ])
})
