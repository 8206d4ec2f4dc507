/*
 * Tests the conversion form and the morning report form with fake services. `convert` records
 * request bodies, marked ids, usage events and `onDone` in one `log`, so the tests can compare
 * both content and order. The fake services take their responses from a queue, which lets a test
 * make one particular request fail.
 */
import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { recordToasts } from '../../../base/model_kit/testing'
import { reminder } from '../records/testing'
import { createConversion, noteOf } from './conversion_model'
import { isMorning, openMorning } from './morning_model'

function convert(message = reminder(5), who = () => 'P1') {
  const log: unknown[] = []
  const { recorded: toasts, toast } = recordToasts()
  // Serves `markDone` only. The first call succeeds; once the queue is empty, further calls get a
  // 500.
  const responses = [okResponse({ done_at: '2026-03-02' })]
  const conversion = createConversion(message, {
    hub: { markDone: async (id) => (log.push(id), responses.shift() ?? errorResponse(500)) },
    plan: { createTask: async (body) => (log.push(body), okResponse()) },
    todo: { create: async (body) => (log.push(body), okResponse({ id: 4711 })) },
    today: '2026-03-02',
    canOpenTask: () => true,
    toast,
    track: ({ event }) => void log.push(event),
    onDone: () => void log.push('done'),
    who,
  })
  return { ...conversion, log, toasts, responses }
}

test('the note of a converted message starts with its origin and is cut at 4,000 characters', () => {
  expect(noteOf(reminder(5, { shop_name: '旗舰店', link: '/plan/todo' }))).toBe(
    '来自消息 #5：素岩 · 旗舰店\n原消息：/inbox?message_id=5\n来源链接：/plan/todo\n正文',
  )
  // The body alone exceeds the limit, so the result must be exactly 4,000 characters, including
  // the origin lines.
  expect(noteOf(reminder(5, { body: 'x'.repeat(5000) }))).toHaveLength(4000)
})

test('converting a message asks for missing fields one at a time', async () => {
  const { fields, state, save, log } = convert()
  // Title, date and time are all missing now, yet each save reports only the first gap. The empty
  // log at the end shows that no request was sent.
  Object.assign(fields, { title: ' ', day: '' })
  await save()
  expect(state.problem).toBe('写一个标题')
  fields.title = '补货'
  await save()
  expect(state.problem).toBe('请选择日期')
  fields.day = '2026-03-03'
  await save()
  expect(state.problem).toBe('请填写开始时间')
  expect(log).toEqual([])
})

test('a message is converted to a plan item or a to-do with the fields that the service expects', async () => {
  const task = convert(reminder(5, { level: 'urgent' }))
  // The spaces around the title must be gone from the request, but the note is sent as it stands
  // in the form.
  Object.assign(task.fields, { time: '09:30', title: ' 补货 ' })
  await task.save()
  // The item is created first, then message 5 is marked, then `onDone` runs. No usage event
  // appears for a plan item.
  expect(task.log).toEqual([
    {
      title: '补货',
      description: task.fields.note,
      priority: 'high',
      category: '',
      plan_date: '2026-03-02',
      planned_time: '09:30',
    },
    5,
    'done',
  ])
  expect(task.toasts).toEqual(['success: 已转进工作计划：2026-03-02 的日程'])

  const todo = convert()
  todo.fields.kind = 'todo'
  await todo.save()
  // The time is left empty, which a to-do allows. Its usage event comes before `onDone`.
  expect(todo.log).toEqual([
    { title: '提醒 5', detail: todo.fields.note, urgency: 'normal', due_date: '2026-03-02' },
    5,
    'todo_action',
    'done',
  ])
  expect(todo.toasts).toEqual(['success: 已转成待办 T-4711，在「任务详情」里看'])
})

test("if marking the message as done failed, saving again doesn't create the task twice", async () => {
  const { fields, state, save, log, responses } = convert()
  // Placed ahead of the valid response, so the first attempt lacks `done_at` and the second
  // succeeds.
  responses.unshift(okResponse({}))
  fields.kind = 'todo'
  await save()
  expect(state).toMatchObject({
    open: true,
    busy: false,
    locked: true,
    problem: '日程/待办已创建，原消息未标为已处理：请重试；再次确定只重试消息状态',
  })
  await save()
  // The first entry is the body of the created to-do. After it, 5 appears twice and no second
  // body, so only the marking was repeated.
  expect(log.slice(1)).toEqual([5, 5, 'todo_action', 'done'])
})

test('converting a message stops when another person signs in', async () => {
  let person = 'P1'
  const { fields, save, log, toasts } = convert(reminder(5), () => person)
  fields.kind = 'todo'
  const pending = save()
  // The creation request has already been sent, which is the single log entry. Its response must
  // lead to no marking and no toast.
  person = 'P2'
  await pending
  expect([log.length, toasts]).toEqual([1, []])
})

test('a morning report is loaded for its company, limited to 200 characters and saved', async () => {
  const { recorded: toasts, toast } = recordToasts()
  const log: unknown[] = []
  // The first body is a number and is refused as unreadable; the second is valid.
  const responses = [okResponse({ body: 1 }), okResponse({ body: '先办逾期' })]
  const open = (company_id: string) =>
    openMorning(reminder(1, { company_id }), {
      api: {
        get: async (_, query) => (log.push(query), responses.shift() ?? errorResponse(500)),
        put: async (_, body) => (log.push(body), okResponse()),
      },
      toast,
      onDone: () => void log.push('done'),
      who: () => 'P1',
    })
  // A company of '*' is left out of the query, hence the `undefined` in the log. The failed load
  // gives null and a toast instead of a form.
  expect(await open('*')).toBeNull()
  const edit = await open('SH03')
  if (edit) {
    // One character over the limit: the form shows the problem and sends nothing. Exactly 200
    // characters are accepted.
    edit.form.fields.text = 'x'.repeat(201)
    await edit.form.save()
    expect(edit.form.state.problem).toBe('正文最多 200 个字')
    edit.form.fields.text = 'x'.repeat(200)
    await edit.form.save()
  }
  expect(log).toEqual([
    undefined,
    { company: 'SH03' },
    { text: 'x'.repeat(200), day: '', company: 'SH03' },
    'done',
  ])
  expect(toasts).toEqual(['error: 早报正文没取到', 'success: 早报已改好'])
  // A matching category or a matching title is enough on its own; with neither, the message isn't
  // a morning report.
  expect(
    [{ category: 'morning' }, { title: '早上计划' }, {}].map((it) => isMorning(reminder(1, it))),
  ).toEqual([true, true, false])
})
