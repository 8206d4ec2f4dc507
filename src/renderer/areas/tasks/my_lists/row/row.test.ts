/*
 * Tests the loading of one row and the work on it, each through a helper with fake services.
 * `openRow` serves a row made of the given tasks and logs rechecks and reports of opening; `work`
 * logs each request by name and answers with the response given for that name. Rechecks take their
 * tasks from the loaded row, so `row.load` has to finish before `rechecks.load` starts. Tests of
 * work fill in the form of the open dialog, save it, and compare requests, messages and counters.
 */
import { expect, test } from 'vitest'
import { effectScope } from 'vue'
import type { ApiResult } from '../../../../../shared/records'
import { okResponse, errorResponse } from '../../../../../shared/testing'
import { createTestDeps } from '../../../../base/model_kit/testing'
import type { TodoApi } from '../../shared/todo_api'
import { rawList, rawRow, rawTask } from '../testing'
import type { Raw } from '../testing'
import type { ThemeApi } from '../theme_lists/theme_api'
import { themeListOf } from '../theme_lists/theme_list'
import type { ThemeList } from '../theme_lists/theme_list'
import { themeRowOf } from '../theme_lists/theme_row'
import type { ThemeRow } from '../theme_lists/theme_row'
import { createRowLoad } from './row_load'
import { createRowWork } from './row_work'

const list = themeListOf(rawList(1)) as ThemeList
/**
 * `more` is spread last, so a test can override the defaults, as `linked(1, { has_rows: false })`
 * does.
 */
const linked = (id: number, more: Raw = {}) =>
  rawTask(id, { todo_id: id, row_key: `r${id}`, has_rows: true, ...more })

function openRow(tasks: readonly Raw[], recheck: (id: number) => ApiResult) {
  // Holds two kinds of entries: a recheck adds the bare id, such as 1, and a report of opening
  // adds id and key, such as `1 r1`.
  const requests: unknown[] = []
  const load = createRowLoad(
    { list, row: 5, scope: 'mine' },
    {
      themes: { row: () => Promise.resolve(okResponse(rawRow(5, { tasks }))) },
      todos: {
        recheck(id) {
          requests.push(id)
          return Promise.resolve(recheck(Number(id)))
        },
        rowOpened(id, key) {
          requests.push(`${id} ${key}`)
          return Promise.resolve(okResponse())
        },
      },
    },
  )
  return { ...load, requests }
}

test('a row loads recheck results for its first five tasks only, and shows why one is missing', async () => {
  const nodes = (id: number) => okResponse({ todo_id: id, nodes: [{ verdict: `${id}` }] })
  const { row, rechecks, reportOpened, requests } = openRow(
    [1, 2, 2, 3, 4, 5, 6].map((id) => linked(id)),
    (id) => (id === 2 ? errorResponse(403) : nodes(id)),
  )
  await row.load()
  await rechecks.load()
  // The seven tasks have six different ids, as 2 occurs twice. Six is above the limit of five,
  // hence `isCut`. Ids 1 to 5 are requested, 2 is refused, and four items remain.
  expect(rechecks.state.data).toMatchObject({ isCut: true, items: [{ state: '1' }, {}, {}, {}] })
  expect(rechecks.state.text).toBe('还有部分任务的回查没取到：没有权限查看')
  // Forgets the logged rechecks, so that only the reports of opening are compared below.
  requests.length = 0
  reportOpened()
  // Task 2 is reported once, with the first of its two keys, and task 6 is beyond the limit.
  expect(requests).toEqual(['1 r1', '2 r2', '3 r3', '4 r4', '5 r5'])
})

// One 403 decides the reason, whatever else failed. The text for 404 needs every failure to be a
// 404, so 404 with 500 gives the general text.
test.each([
  [[404, 404], '回查接口未开通'],
  [[404, 403], '没有权限查看'],
  [[404, 500], '数据服务暂时不可用'],
])('if the rechecks of all tasks fail with %j, the reason is %s', async (statuses, text) => {
  // The ids start at 1 and the array at 0, so task 1 gets the first status and task 2 the second.
  const { row, rechecks } = openRow([linked(1), linked(2)], (id) =>
    errorResponse(statuses[id - 1] ?? 0),
  )
  await row.load()
  await rechecks.load()
  expect(rechecks.state).toMatchObject({ kind: 'failed', text })
})

function work(responses: Partial<Record<string, ApiResult>> = {}) {
  const { deps: screenDeps, recorded } = createTestDeps()
  const sent: unknown[][] = []
  const calls = { changes: 0, tasks: 0 }
  const send =
    (name: string) =>
    (...details: unknown[]) => {
      sent.push([name, ...details])
      // The response is looked up at the time of the call, so a test can replace one midway. A
      // name without a response succeeds.
      return Promise.resolve(responses[name] ?? okResponse())
    }
  const deps = {
    ...screenDeps,
    themes: {
      handle: send('handle'),
      skip: send('skip'),
      assign: send('assign'),
      confirm: send('confirm'),
    },
    todos: Object.fromEntries(
      ['ruleForms', 'get', 'claim', 'submit', 'block', 'drop', 'assignees'].map((name) => [
        name,
        send(name),
      ]),
    ),
    readOnly: () => false,
    changed: () => void (calls.changes += 1),
    showTasks: () => void (calls.tasks += 1),
  }
  const model = createRowWork(list, 'mine', {
    ...deps,
    themes: deps.themes as unknown as ThemeApi,
    todos: deps.todos as unknown as TodoApi,
  })
  return { ...model, sent, recorded, calls }
}
const rowWith = (...tasks: Raw[]) => themeRowOf(rawRow(5, { tasks })) as ThemeRow

test('a row is handled as a whole, unless its customers need separate results', async () => {
  const { handle, state, sent, calls, recorded } = work()
  handle(rowWith(linked(1), linked(2)))
  const form = state.dialog?.form
  if (form) form.fields.note = '都发了'
  await form?.save()
  // Both tasks go out in a single request for list 1. The slice leaves any further arguments out
  // of the comparison.
  expect(sent.at(-1)?.slice(0, 4)).toEqual(['handle', 1, [1, 2], { result: '都发了' }])
  expect([calls.changes, recorded]).toEqual([1, ['success: 已提交办理结果']])
  // One task that needs a contact record is enough to rule out a common result: the user is sent
  // to the tasks, and `calls.tasks` becomes 1.
  handle(rowWith(linked(1, { need_recall: true }), linked(2)))
  expect([calls.tasks, recorded.at(-1)]).toEqual([
    1,
    'info: 请在处理任务里逐项办理，每个客户分别填写',
  ])
})

test.each(['handle', 'skip'] as const)(
  '%s on a row that a colleague has already handled shows an error and keeps the note',
  async (kind) => {
    // The request itself succeeds but counts no task as handled or skipped, and the model must
    // treat that as a failure.
    const { recorded, state, calls, ...model } = work({
      [kind]: okResponse({ handled_tasks: 0, skipped_tasks: 0 }),
    })
    model[kind](rowWith(linked(1)))
    const form = state.dialog?.form
    if (form) form.fields.note = '打过三次电话'
    await form?.save()
    expect(form).toMatchObject({ state: { open: true }, fields: { note: '打过三次电话' } })
    // `changed` is called even so, because the screens need to load what the colleague did, but no
    // success message is recorded.
    expect([form?.state.problem, calls.changes, recorded]).toEqual([
      '没有办成：这一行刚有人处理过，请看最新状态',
      1,
      [],
    ])
  },
)

const TASK = { id: 1, title: 'T', status: 'in_progress', has_rows: false, detail: '', actions: [] }

test('submitting a task that needs a contact record opens the task dialog', async () => {
  const { actions, state, workOn } = work({ get: okResponse({ ...TASK, need_recall: true }) })
  const [task] = rowWith(linked(1, { has_rows: false, need_recall: true })).tasks
  if (task) await workOn(task, 'submit')
  // The action goes to the task dialog, and the row's own dialog stays closed.
  expect([actions.state.action?.kind, state.dialog]).toEqual(['submit', null])
})

test('a double click loads the task once, and no dialog or error appears after the row is closed', async () => {
  // The scope stands for the open drawer. `run` returns undefined only if the scope has already
  // stopped, so the fallback is there for the types.
  const drawer = effectScope()
  const responses = { get: okResponse(TASK) as ApiResult }
  const { actions, recorded, openTask, sent, state } = drawer.run(() => work(responses)) ?? work()
  const [task] = rowWith(linked(1, { has_rows: false })).tasks
  if (!task) throw new Error('no task')
  const opening = [openTask(task), openTask(task)]
  // Checked before anything is awaited: the model marks the task as being fetched right at the
  // click.
  expect(state.fetching).not.toBe('')
  await Promise.all(opening)
  const fetched = sent.filter(([name]) => name === 'get').length
  expect([fetched, state.fetching, actions.state.action?.kind]).toEqual([1, '', 'report'])

  // Removes the dialog opened above, so that null at the end proves that no new one appeared.
  actions.state.action = null
  const late = [openTask(task)]
  responses.get = errorResponse(500)
  late.push(openTask({ ...task, rowKey: 'r2' }))
  // Closes the row while both requests are pending. Whatever they return must open no dialog and
  // record no error.
  drawer.stop()
  await Promise.all(late)
  expect([actions.state.action, recorded]).toEqual([null, []])
})

test('opening a task whose row is missing shows an error, and a refused action keeps its dialog open', async () => {
  // `has_rows` is true, but the response contains no rows, so the row `r1` of this task can't be
  // found.
  const task = { id: 1, title: 'T', status: 'open', has_rows: true, detail: '', actions: [] }
  const { openTask, workOn, recorded, state } = work({
    get: okResponse(task),
    block: errorResponse(409, '已经有人办了'),
  })
  const [first] = rowWith(linked(1)).tasks
  if (!first) throw new Error('no task')
  await openTask(first)
  expect(recorded).toEqual(['error: 没有取到这一项的办理行，请刷新重试'])
  // Not awaited: the form is read right after the call, and has to be filled in and saved first.
  void workOn(first, 'block')
  const form = state.dialog?.form
  if (form) form.fields.note = '等供应商'
  await form?.save()
  expect([form?.state.open, form?.state.problem]).toEqual([true, '已经有人办了'])
})
