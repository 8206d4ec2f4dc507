/*
 * Drives the action dialog's model from opening to saving, with a fake API in place of the server.
 * Each test opens a dialog through `screen`, changes the form's fields as a user would, saves, and
 * then compares the writes that were sent with the toasts and reloads that were recorded. The
 * later tests control when a response arrives, to check what happens if rows change, forms load
 * slowly or another dialog opens in the meantime.
 */
import { expect, test } from 'vitest'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, NO_RESPONSE, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { JST_BOSS_CATEGORY } from '../shared/product_follow'
import type { ActionFields, TaskActionKind } from './action_fields'
import { createTaskActions } from './task_actions'
import { sampleRows, sampleTask, sampleTodos, sentRows } from './testing'

/**
 * Requests that only read data. They are kept out of `sent`, so that the tests can compare the
 * writes exactly.
 */
const LOADS = ['ruleForms', 'assignees', 'rowShops']

/**
 * Creates the dialog's model. `sent` records all writes. `responses` can replace or delay the
 * response to a request, by its name.
 */
function screen(responses: Record<string, () => Promise<ApiResult>> = {}) {
  const { deps, world, recorded } = createTestDeps()
  const sent: unknown[][] = []
  const todos = sampleTodos(async (request, details) => {
    // Recorded before the response is produced, so a write shows up even if it fails or is still
    // pending.
    if (!LOADS.includes(request)) sent.push([request, ...details])
    // Gives undefined for a request without an entry in `responses`, which leaves the response to
    // `sampleTodos`.
    return responses[request]?.()
  })
  // Reloads go into the same list as the toasts, so the tests also check their order.
  const actions = createTaskActions({ ...deps, todos, done: () => void recorded.push('reload') })

  // Opening again replaces the current action, but a model returned earlier stays usable; the test
  // of the late success depends on that.
  function open(kind: TaskActionKind, task: object = {}, rows: object[] = []) {
    actions.open(kind, sampleTask(task), { rows: sampleRows(...rows) })
    const { action } = actions.state
    if (!action) throw new Error('no dialog was opened')
    return action
  }
  return { open, sent, recorded, world }
}

/**
 * A complete recall record. Its next date is the day on which the test clock starts, the earliest
 * one that is accepted.
 */
const RECALL = {
  contact: 'phone',
  reason: 'price',
  reason_note: '太贵',
  actions: ['coupon'],
  response: 'consider',
  next_date: '2026-03-02',
}
/**
 * The rule of this row brings a form with a required field, which takes the place of the usual
 * note.
 */
const STALE = { rule_id: 'goods_stale' }
const rowRef = { row_key: 'row0', stage: 1, revision: 3 }

// The columns are the name, the action, changes to the task, its rows, the entered fields and the
// expected request. The partial report shows that an unfinished clearance record is neither
// required nor sent. The product decision is sent although nothing is entered, because the form
// starts with the values of the row.
test.each<[string, TaskActionKind, object, object[], object, unknown[]]>([
  ['claiming a task', 'claim', {}, [], {}, ['claim', 2041]],
  ['submitting a task', 'submit', {}, [], {}, ['submit', 2041, { note: '', evidence: '' }]],
  [
    'assigning a task',
    'assign',
    {},
    [],
    { owner_id: 2 },
    ['assign', 2041, { owner_id: 2, note: '' }],
  ],
  ['approving a task', 'approve', {}, [], { note: ' 可以 ' }, ['approve', 2041, '可以']],
  ['rejecting a task', 'reject', {}, [], { note: '缺截图' }, ['reject', 2041, '缺截图']],
  [
    'deciding that a sync had no effect',
    'sync-rejected',
    {},
    [],
    {},
    ['syncResolve', 2041, 'rejected', ''],
  ],
  [
    'accepting a row',
    'accept',
    {},
    [{}],
    {},
    ['rowAction', 2041, 'accept', { rows: [rowRef], result: '' }],
  ],
  [
    'reporting partial work without a clearance record',
    'report',
    { need_clearance: true },
    [],
    { note: '先清一半', partial: true, clearance: { clear_action: 'keep' } },
    ['report', 2041, { note: '先清一半', evidence: '', partial: true }],
  ],
  [
    'handling a row with a recall record',
    'handle',
    {},
    [{ need_recall: true, recall_trigger: 'churn' }],
    { recall: RECALL },
    [
      'rowAction',
      2041,
      'handle',
      expect.objectContaining({ rows: [rowRef], recall_contact: 'phone' }),
    ],
  ],
  [
    'handling a row with a decision on a product',
    'handle',
    { card_category: JST_BOSS_CATEGORY },
    [{ decision_code: 'follow', assigned_shop_code: 'tm_a' }],
    {},
    [
      'rowAction',
      2041,
      'handle',
      { rows: [rowRef], result: '', decision_code: 'follow', assigned_shop_code: 'tm_a' },
    ],
  ],
])(
  '%s sends the entered fields and closes the dialog',
  async (_, kind, task, rows, entered, request) => {
    const { open, sent, recorded } = screen()
    const { form, texts } = open(kind, task, rows)
    // Replaces whole top-level fields, so a nested record such as `recall` must be given complete.
    Object.assign(form.fields, entered)
    await form.save()
    // Exactly one write is expected, and the toast has to come before the reload.
    expect([sent, recorded]).toEqual([[request], [`success: ${texts.done}`, 'reload']])
    expect(form.state.open).toBe(false)
  },
)

// The last two columns are the path of the refused field and the message. An empty path stands for
// a refusal that belongs to no single field, such as rows with different rules. The note of 501
// characters is one over the limit. The first case also lacks a note, yet the message is about the
// recall record.
test.each<[string, TaskActionKind, object, object[], object, string, string]>([
  [
    'a report without the required recall record',
    'report',
    { need_recall: true },
    [],
    {},
    'recall.contact',
    '请选择联系渠道，没联系上也要记录',
  ],
  [
    'a report without the required outcome',
    'report',
    { need_outcome: true },
    [],
    { note: '打了电话' },
    'outcome_code',
    '先选一个跟进结果',
  ],
  [
    'a report with a date in the future',
    'report',
    {},
    [],
    { note: '补货', acted_on: '2026-03-03' },
    'acted_on',
    '实际做的日期不能晚于今天',
  ],
  [
    'submitting a task without the required clearance record',
    'submit',
    { need_clearance: true },
    [],
    {},
    'clearance.clear_action',
    '请选处理方式：清仓、调拨或保留',
  ],
  [
    'submitting a note that is too long',
    'submit',
    {},
    [],
    { note: '长'.repeat(501) },
    'note',
    '做了什么最多 500 个字',
  ],
  ['blocking a task without a reason', 'block', {}, [], {}, 'reason.code', '先选一个原因'],
  ['assigning a task to nobody', 'assign', {}, [], {}, 'owner_id', '先选一个负责人'],
  ['rejecting a task without a reason', 'reject', {}, [], { note: ' ' }, 'note', '请填写退回原因'],
  ['handling a row without a result', 'handle', {}, [{}], {}, 'note', '请填写这次办理的结果'],
  [
    'handling a row without the required field of its rule',
    'handle',
    {},
    [STALE],
    {},
    'rule.decision',
    '请补齐：怎么处理',
  ],
  [
    'handling rows with different rules',
    'handle',
    {},
    [STALE, {}],
    { note: '办了' },
    '',
    '不同规则的行请分开办理',
  ],
  ['handling a task without rows', 'handle', {}, [], { note: '办了' }, '', '这个动作还没接上'],
])('%s is refused with the message $6', async (_, kind, task, rows, entered, field, message) => {
  const { open, sent } = screen()
  const { form } = open(kind, task, rows)
  Object.assign(form.fields, entered)
  await form.save()
  // The empty list matters as much as the message: a refused form must not reach the server.
  expect([form.state.problem, sent]).toEqual([message, []])
  // The message has to appear at the field as well as for the whole form.
  if (field) expect(form.refusalOf(field as keyof ActionFields)).toBe(message)
})

// The columns are the response, the text shown and the recorded events. The 409 shows the server's
// own text, the 422 has none and gets the general text, and for 403 and 0 a fixed text replaces
// what the server sent. No failure causes a toast.
test.each([
  // A 409 means that the task has changed, so the lists reload.
  [errorResponse(409, '刚被别人办过了'), '刚被别人办过了', ['reload']],
  [errorResponse(422), '办理没成功，请稍后再试', []],
  [errorResponse(403, '只有负责人能这样做'), '没有权限查看', []],
  [errorResponse(0, 'offline'), '数据服务暂时不可用', []],
  // The report may have been saved, so the user has to check before sending it again.
  [NO_RESPONSE, '没有收到回应，可能已经办成，请先核对', []],
])(
  'a save that fails with status $status shows $1 and keeps the typed text',
  async (response, text, toasts) => {
    const { open, recorded } = screen({ report: async () => response })
    const { form } = open('report')
    form.fields.note = '补了 200 件'
    await form.save()
    // `busy` has to be false again, or the user could not retry.
    expect(form.state).toMatchObject({ open: true, busy: false, problem: text })
    expect([form.fields.note, recorded]).toEqual(['补了 200 件', toasts])
  },
)

test('rows that a colleague handles are removed from the open dialog, and the typed text is kept', async () => {
  const { open, sent } = screen()
  // `texts` is a getter, so it is read from `action` after the update; taking it out here would
  // keep the lead for three rows. `state` is reactive and can be taken out.
  const action = open('handle', {}, [{}, {}, {}])
  const { form, state, renew } = action
  form.fields.note = '三行都补了货'
  const nowWith = (...rows: object[]) => sampleTask({ rows: sentRows(...rows) })
  // A reloaded task with another ID is ignored. Otherwise its empty list would remove all three
  // rows.
  renew(sampleTask({ id: 2042, rows: [] }))
  expect(state.notice).toBe('')

  // The second row now allows no action, so it is dropped and 3 - 1 = 2 rows remain.
  renew(nowWith({}, { revision: 4, actions: [] }, {}))
  expect(state.notice).toBe('有 1 行刚被办过，已去掉；确认后只办其余 2 行')
  expect(action.texts.lead).toContain('已选 2 行')
  await form.save()
  // The remaining rows keep their own keys, so the request names row0 and row2.
  expect(sent).toEqual([
    [
      'rowAction',
      2041,
      'handle',
      { rows: [rowRef, { ...rowRef, row_key: 'row2' }], result: '三行都补了货' },
    ],
  ])
})

test('the dialog is disabled once a colleague has handled its only row', () => {
  const { form, state, renew } = screen().open('accept', {}, [{}])
  form.fields.note = '可以'
  // No row is left to handle, which disables the dialog but doesn't close it or clear the note.
  renew(sampleTask({ rows: sentRows({ status: 'done', actions: [] }) }))
  expect([state.disabledReason, form.fields.note]).toEqual(['选中的行刚被办过了', '可以'])
})

test("saving a row waits for its rule's form and then checks the required fields", async () => {
  // Does nothing until the rule forms are requested, which happens as the dialog opens; from then
  // on it resolves that request.
  let arrive: (response: ApiResult) => void = () => undefined
  const { open, sent } = screen({ ruleForms: () => new Promise((resolve) => (arrive = resolve)) })
  const { form, state } = open('handle', {}, [STALE])
  expect(state).toMatchObject({ isWaiting: true, shownFields: { rule: null } })
  // Not awaited here: the save can't finish before `arrive` is called, so waiting for it now would
  // block the test for good.
  const saved = form.save()
  // Gives the save a turn to run while the form is still missing.
  await Promise.resolve()
  arrive(
    okResponse({
      goods_stale: { title: '', fields: [{ key: 'how', label: '怎么处理', required: true }] },
    }),
  )
  await saved
  // The loaded form makes "how" required and hides the note, so the save is refused although it
  // began before the form was known.
  expect([form.state.problem, sent, state.shownFields.note]).toEqual(['请补齐：怎么处理', [], null])

  // With the field filled in, the same dialog can be saved. The values go out as `form_values`,
  // and the hidden note as an empty result.
  form.fields.rule = { how: '清仓' }
  await form.save()
  expect(sent).toEqual([
    ['rowAction', 2041, 'handle', { rows: [rowRef], result: '', form_values: { how: '清仓' } }],
  ])
})

test('if the rule forms fail to load, the reason is shown and a task can still be claimed', async () => {
  const { open, sent } = screen({ ruleForms: async () => errorResponse(500, '服务出错') })
  const { form, rules } = open('claim')
  await form.save()
  // Claiming doesn't wait for the rule forms, so the failure may arrive after the save; polling
  // allows for that.
  await expect.poll(() => rules.failure).toBe('回填表定义没取到：服务出错')
  expect(sent).toEqual([['claim', 2041]])
})

// The first save is still running when its dialog closes and another opens. Its success must be
// reported, but must not close the second dialog or touch its text.
test('a late success reloads the lists and leaves a dialog that was opened later unchanged', async () => {
  let finish: (response: ApiResult) => void = () => undefined
  const { open, recorded, world } = screen({
    report: () => new Promise((resolve) => (finish = resolve)),
  })
  const first = open('report').form
  first.fields.note = '第一件'
  const saved = first.save()
  first.close()
  // Moves the clock from 2026-03-02 to 2026-03-03, which makes the date entered in the second
  // dialog valid.
  world.now += 24 * 3_600_000
  const second = open('report', { id: 2042 }).form
  Object.assign(second.fields, { note: '第二件', acted_on: '2026-03-03' })
  finish(okResponse({}))
  await saved
  expect(recorded).toEqual(['success: 已回报进展', 'reload'])
  expect([second.state.open, second.fields.note]).toEqual([true, '第二件'])

  // The date is valid, because "today" is worked out again on each save.
  const again = second.save()
  // Each report request stores a new resolver in `finish`. This call relies on `save` having sent
  // the request before it returned; otherwise it would resolve the first request again and the
  // next line would wait forever.
  finish(okResponse({}))
  await again
  expect(second.state.problem).toBe('')
})

test('a read-only user sees why the action is disabled, and nothing is sent', async () => {
  const { open, sent, world } = screen()
  // Set before the dialog opens. The model asks for the current person when it needs it and keeps
  // no copy.
  world.me = personOf('operator', { read_only: true })
  const { form, state } = open('claim')
  // Calls `save` directly, past the disabled button, to show that saving checks the role itself.
  await form.save()
  expect([state.disabledReason, form.state.problem, sent]).toEqual([
    '当前是只读视角，不能办理',
    '当前是只读视角，不能办理',
    [],
  ])
})
