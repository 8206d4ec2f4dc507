/*
 * Tests the path from a reminder to its task: finding the task id, checking the task record,
 * caching it, and building rows, tiles and export lines. The first tests call the pure functions
 * directly. The later ones build the real model over a fake workspace and a fake task service,
 * which keeps its tasks in a plain object that tests change between steps. Loading has to be
 * started by hand with follow, and the list of requested ids shows what the cache asked for.
 */
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { NO_RESPONSE, okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import type { Msg } from '../records/message'
import { reminder } from '../records/testing'
import { nudgeOptions, nudgeTiles } from './nudge_rows'
import { nudgedTaskOf, taskIdIn, taskIdOf } from './nudged_task'
import { createNudges } from './nudges_model'

/**
 * A complete record that nudgedTaskOf accepts: overdue by 2 days, open to nudges and never nudged.
 * Overrides are spread last, so they can also break a field.
 */
const taskSent = (id: number, more: object = {}) => ({
  id,
  title: '补货',
  detail: '',
  status: 'open',
  company_id: 'SH03',
  overdue: true,
  overdue_days: 2,
  due_date: '2026-02-28',
  tier: 'must',
  actions: ['nudge'],
  timeline: [],
  ...more,
})
const nudge = { action: 'nudge' }

const taskReminder = (id: number, taskId: number | null, more: object = {}) =>
  reminder(id, { category: 'task_overdue', related_todo_id: taskId, ...more })

// Covers the order of the places searched: path, path in the hash, query, query in the hash. In
// the link with task_id=77, the 0 in the path isn't a valid id, so the query decides. With 5 in
// the query and 8 in the hash's query, 5 comes first.
test.each([
  ['/plan/todo/123', 123],
  ['/api/plan/TASKS/123/rows', 123],
  ['/plan/todo/123abc', null],
  ['/plan/todo/0?task_id=77', 77],
  ['#/oa/tasks/x?todoId=9', 9],
  ['/a?taskId=5#/todo/8', 8],
  ['/a?taskId=5#/b?todo_id=8', 5],
  ['/plan/todo', null],
  ['https://[', null],
  ['', null],
])('the task id in the link "%s" is %s', (link, id) => expect(taskIdIn(link)).toBe(id))

test('a reminder without a valid to-do id gets its task from the link, and a summary has no task', () => {
  const link = '/plan/todo/7'
  // Only 3 is usable as an id. The other values fall through to the link, which gives 7.
  expect(
    [3, 0, -1, 1.5, '3', null].map((id) => taskIdOf(taskReminder(1, id as number, { link }))),
  ).toEqual([3, 7, 7, 7, 7, 7])
  // The summary returns null even though it carries the id 3.
  expect(taskIdOf(taskReminder(1, 3, { category: 'todo_group' }))).toBeNull()
})

test('a task for information only (知会) is never overdue, and a malformed record is rejected', () => {
  // The record sent still says overdue with 2 days, so the tier overrides it.
  expect(nudgedTaskOf(taskSent(1, { tier: 'info' }))).toMatchObject({
    overdue: false,
    canNudge: false,
  })
  // The last reply is the submit entry with an empty note, so a fixed text replaces it and the
  // earlier note isn't used. The null entry does no harm.
  const timeline = [{ action: 'report', note: '在办' }, nudge, { action: 'submit', note: '' }, null]
  expect(nudgedTaskOf(taskSent(1, { timeline }))).toMatchObject({
    nudges: 1,
    reply: '已提交回报（未附文字）',
  })
  // Each override breaks one required field: no timeline array, a number instead of a boolean,
  // negative days and an unknown tier.
  for (const gap of [{ timeline: null }, { overdue: 1 }, { overdue_days: -1 }, { tier: 'x' }])
    expect(nudgedTaskOf(taskSent(1, gap))).toBeNull()
})

function nudges(items: readonly Msg[], tasks: Record<number, object>) {
  const { deps, recorded: toasts } = createTestDeps()
  const saved: unknown[][] = []
  const requests: number[] = []
  // An object rather than a plain boolean, so that a test can switch the service off after the
  // model is built.
  const service = { isAway: false }
  const messages = reactive({ items, loading: false, failed: '' })
  const workspace = {
    state: reactive({ facet: 'all', keyword: '', selectedId: null, busy: false }),
    shown: reactive({
      // A getter, so that the shown rows follow when a test replaces the messages.
      get rows() {
        return messages.items
      },
      readOnly: false,
    }),
    messages,
    refresh: async () => [],
    exportTable: (name: string, lines: readonly unknown[]) => void saved.push([name, ...lines]),
  }
  const model = createNudges({
    ...deps,
    workspace: workspace as never,
    todos: {
      async get(id) {
        // Recorded before the outage check, so failed loads count as requests too.
        requests.push(Number(id))
        const task = tasks[Number(id)]
        if (service.isAway) return errorResponse(503)
        return task ? okResponse(task) : errorResponse(404)
      },
      async nudge(id) {
        const task = tasks[Number(id)]
        if (service.isAway) return NO_RESPONSE
        if (!task) return errorResponse(409, '刚催过')
        // Replaces the stored record, so the reload that follows a nudge finds exactly one nudge
        // in the timeline.
        tasks[Number(id)] = { ...task, timeline: [nudge] }
        return okResponse()
      },
    },
  })
  return { model, messages, workspace, toasts, saved, requests, service }
}

test('tasks are loaded once, and again after a newer reminder, a refresh or a failure', async () => {
  const first = [taskReminder(3, 1), taskReminder(2, 1), taskReminder(1, 2)]
  const { model, messages, requests, service } = nudges(first, { 1: taskSent(1) })
  await model.tasks.follow()
  // Two reminders about task 1 share one request. Task 2 isn't in the fake service, so it answers
  // 404.
  expect(requests).toEqual([1, 2])
  expect(model.view.rows.map(({ task, gap }) => task?.daysLate ?? gap)).toEqual([
    2,
    2,
    '任务已不存在，或无权查看',
  ])

  // Marking reminders as read loads nothing; a new reminder reloads its task.
  messages.items = first.map((message) => ({ ...message, read: true }))
  // The cache compares reminder ids, not read flags. The 404 of task 2 counts as settled, so it
  // isn't requested again either.
  await model.tasks.follow()
  expect(requests).toHaveLength(2)
  // Reminder 4 is now the newest about task 1, so only that task is outdated.
  messages.items = [taskReminder(4, 1), ...first]
  const loading = model.tasks.follow()
  // Row 1 is the older reminder 3, which keeps the cached task while the reload runs.
  expect(model.view.rows[1]?.task).not.toBeNull()
  await loading
  expect(requests).toEqual([1, 2, 1])
  await model.refresh()
  // A refresh outdates both tasks, including the missing one: 3 + 2 = 5.
  expect(requests).toHaveLength(5)

  // While the service is unavailable, cached tasks stay visible. Later they are requested again.
  service.isAway = true
  await model.refresh()
  expect(model.view.rows[0]?.task).not.toBeNull()
  service.isAway = false
  await model.tasks.follow()
  // The failed refresh made requests 6 and 7. Neither task was brought up to date by it, so both
  // are requested again, which gives 9.
  expect(requests).toHaveLength(9)
})

test('a task of another company or shop is not shown with the reminder', async () => {
  // The first reminder differs from the task in company, the second in shop, and the third matches
  // both.
  const elsewhere = [{ company_id: 'SH09' }, { shop_code: 'b' }, { shop_code: 'a' }]
  const { model } = nudges(
    elsewhere.map((more, at) => taskReminder(at + 1, 1, more)),
    { 1: taskSent(1, { shop_code: 'a' }) },
  )
  await model.tasks.follow()
  expect(model.view.rows.map(({ task }) => task !== null)).toEqual([false, false, true])
})

test('the nudge tiles count each task once, and the export has only the filtered rows', async () => {
  const items = [taskReminder(1, 1), taskReminder(2, 1), taskReminder(3, 2), taskReminder(4, null)]
  const { model, messages, workspace, saved } = nudges(items, {
    1: taskSent(1, { timeline: [nudge, nudge, nudge] }),
    2: taskSent(2, { overdue: false, timeline: [nudge, nudge, nudge, nudge] }),
  })
  const figures = () =>
    nudgeTiles(model.view.found, messages as never, model.tasks.state.kind === 'ready').map(
      ({ value }) => value,
    )
  // Before the tasks load, only the count of messages is known.
  expect(figures()).toEqual([null, '4', null, null])
  await model.tasks.follow()
  // Tasks 1 and 2 have 3 and 4 nudges, so only task 2 counts as nudged often. Task 1 is late once,
  // despite its two reminders.
  expect(figures()).toEqual(['1', '4', '1', '0'])
  // The side list counts reminders, so the late task 1 appears as 2 here.
  expect(nudgeOptions(model.view.all).map(({ label, count }) => `${label} ${count}`)).toEqual([
    '全部催办 未读 4 组',
    '已逾期 2',
    '素岩 未读 4 组',
  ])

  workspace.state.facet = 'overdue'
  model.exportRows()
  // The slice holds the name, the heading and the first of the two overdue rows.
  expect(saved[0]?.slice(0, 3)).toEqual([
    '催办清单',
    ['标签', '谁的什么', '任务截止日 / 逾期', '催了几次', '最后回复', '公司'],
    ['已逾期', '提醒 1', '2026-02-28（逾期 2 天）', 3, '尚无回报', '素岩'],
  ])
})

test('the nudges export is refused while reminders or their tasks are loading', async () => {
  const { model, messages, toasts, saved } = nudges([taskReminder(1, 1)], { 1: taskSent(1) })
  messages.loading = true
  model.exportRows()
  messages.loading = false
  // Not awaited, so that the next export runs while the tasks are still loading.
  const loading = model.tasks.follow()
  model.exportRows()
  expect([toasts.length, saved]).toEqual([2, []])
  await loading
  model.exportRows()
  expect(saved).toHaveLength(1)
})

test('a nudge is counted at once, and a refused, unanswered or disabled nudge gives its reason', async () => {
  const tasks: Record<number, object> = { 1: taskSent(1), 2: taskSent(2, { actions: [] }) }
  const { model, toasts, workspace, service } = nudges(
    [taskReminder(1, 1), taskReminder(2, 2)],
    tasks,
  )
  await model.tasks.follow()
  const row = (at: number) => model.view.rows[at] as (typeof model.view.rows)[number]
  // Task 2 sends no actions, so it can't be nudged although it is overdue.
  expect(model.nudgeDisabledReason(row(1))).toContain('后台当前不允许催办')

  // Not awaited, so that the reason given during sending can be checked.
  const sending = model.nudge(row(0))
  expect(model.nudgeDisabledReason(row(0))).toBe('正在催办，请稍等')
  await sending
  expect(row(0).task?.nudges).toBe(1)
  // The fake service now refuses task 1, but the row still holds the cached task, so the nudge is
  // sent and its refusal is reported.
  delete tasks[1]
  await model.nudge(row(0))
  service.isAway = true
  await model.nudge(row(0))
  expect(toasts).toEqual([
    'success: 已再次催办',
    'error: 刚催过',
    expect.stringContaining('没有收到回应，可能已经办成'),
  ])
  workspace.shown.readOnly = true
  expect(model.nudgeDisabledReason(row(0))).toBe('只看身份不能催办')
})
