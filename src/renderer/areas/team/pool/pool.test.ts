/*
 * Runs the model for unassigned tasks against a small in-memory service. `open` keeps the
 * service's tasks in `service.tasks`; listing cuts them into pages, and a successful assignment
 * removes them, so a reload shows what the service would still hold. Tests steer it through page
 * failures, queued responses, refused tasks and colleagues who take tasks. `load` has to run
 * before a dialog opens, because the dialog looks up the selected ids in the loaded pool.
 */
import { expect, test } from 'vitest'
import { effectScope } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { createPool } from './pool_model'
import { NO_FILTER } from './pool_tasks'
import { poolSentence, poolTiles, shopOptions } from './pool_texts'

/**
 * Created on 27 February 2026, while the board's today is 2 March, so a task has waited 3 days
 * unless `more` overrides the date.
 */
const task = (id: number, more: object = {}) => ({
  id,
  title: `任务 ${id}`,
  detail: '',
  status: 'open',
  actions: [],
  company_id: 'SH03',
  module: '催发货',
  shop_code: 'suyan_gift',
  shop_name: '素岩礼品店',
  created_at: '2026-02-27T08:00:00+08:00',
  ...more,
})
/**
 * Ids start at 1 but cursors are offsets from 0: `range(3)` gives 1, 2, 3, and the page at offset
 * 200 starts with task 201.
 */
const range = (count: number) => Array.from({ length: count }, (_, at) => at + 1)
const person = (id: number, company: string | number, ...roles: unknown[]) => ({
  id,
  name: `同事 ${id}`,
  company_id: company,
  roles,
})

function open(tasks: readonly object[], role = 'branch_boss') {
  const { deps, recorded, saved, view } = createTestDeps(personOf(role))
  // `failing` is the offset of the page that answers with an error; -1 matches no page.
  const service = { tasks, size: 200, failing: -1 }
  const sent: unknown[] = []
  // Answers for the next assignments, used up in order; when the queue is empty, an assignment
  // succeeds.
  const responses: ApiResult[] = []
  /** Answers an assignment, and removes its tasks from the pool except those in `refusals`. */
  const assign = (ids: readonly unknown[], owner: unknown, refusals: readonly unknown[] = []) => {
    // Logged before the response is chosen, so `sent` also contains requests that fail.
    sent.push([ids.length, owner])
    const response = responses.shift() ?? okResponse()
    // A failed response leaves the pool untouched. A successful one still keeps the tasks in
    // `refusals`, as when the service accepts a request but leaves some tasks unassigned.
    if (response.ok)
      service.tasks = service.tasks.filter(
        (each) =>
          !ids.includes((each as { id: number }).id) ||
          refusals.includes((each as { id: number }).id),
      )
    return response
  }
  const refusals: number[] = []
  const taken = { by: '' }
  // The effect scope owns the model's watchers and computed values, as no component is there to do
  // so. `run` is typed as possibly returning undefined, hence the check below.
  const model = effectScope().run(() =>
    createPool({
      ...deps,
      duban: {
        board: async () =>
          okResponse({
            today: '2026-03-02',
            focus: [],
            people: [{ person: { id: 31, name: '许青' }, doing: 4, overdue: 1 }],
          }),
      },
      todos: {
        async list(params) {
          const start = Number(params?.cursor ?? 0)
          if (start === service.failing) return errorResponse(500)
          const end = start + service.size
          // Only the first page carries the total, so the model has to keep it while it reads on.
          // With 500 tasks the cursors are '200' and '400', and then null.
          return okResponse({
            items: service.tasks.slice(start, end),
            total: start === 0 ? service.tasks.length : null,
            next_cursor: end < service.tasks.length ? String(end) : null,
          })
        },
        assignees: async () =>
          okResponse({
            items: [
              person(31, 'SH03', '运营'),
              person(32, 'SH03', '老板'),
              person(33, 7, '客服', 1),
            ],
          }),
        // An empty `taken.by` makes the owner an empty string, which stands for a task nobody has
        // taken.
        get: async () => okResponse({ owner: taken.by && { name: taken.by } }),
        assign: async (id, body) =>
          assign([id], (body as { owner_id: unknown }).owner_id, refusals),
        batchAssign: async ({ todo_ids, owner_id }) => assign(todo_ids, owner_id, refusals),
      },
      changed: () => recorded.push('changed'),
    }),
  )
  if (!model) return expect.fail()
  // Opens the dialog, chooses a person, saves once and returns the form for further saves. A
  // refused `open` doesn't touch `opened`, so the form is undefined only if no dialog was opened
  // before.
  const assignTo = async (ids: readonly number[], to: number | null = 31) => {
    model.assignment.open(ids)
    const form = model.assignment.state.opened?.form
    if (form) form.fields.person = to
    await form?.save()
    return form
  }
  const load = () => Promise.all([model.pool.load(), model.board.load(), model.assignees.load()])
  return {
    ...model,
    service,
    responses,
    refusals,
    taken,
    sent,
    recorded,
    saved,
    view,
    load,
    assignTo,
  }
}

test('the list of unassigned tasks keeps the pages before a failed page, and a retry continues there', async () => {
  const { service, load, shown, retry, pool, ticks } = open(range(500).map((id) => task(id)))
  // The pages at 0 and 200 load and the third fails, which leaves 400 of 500 tasks.
  service.failing = 400
  await load()
  expect([shown.tasks.length, shown.total, shown.isComplete]).toEqual([400, 500, false])
  expect(shown.failure).toBe('数据服务暂时不可用：待分配的行暂时没有取到。下面是先取到的 400 行。')
  ticks.tick([1, 399])
  service.failing = -1
  await retry()
  expect([shown.tasks.length, shown.failure, shown.isComplete]).toEqual([500, '', true])

  // This time a complete list is already there. The failed reload keeps all 500 tasks and the
  // ticks, and only adds the failure text.
  service.failing = 200
  await pool.load()
  expect([shown.tasks.length, [...ticks.state.ticked]]).toEqual([500, [1, 399]])
  expect(shown.failure).not.toBe('')
})

test('tasks that a batch assignment left unassigned return to the list, ticked, and are reported', async () => {
  const { load, assignTo, refusals, shown, ticks, assignment, sent, recorded } = open(
    range(450).map((id) => task(id)),
  )
  await load()
  refusals.push(7, 300)
  await assignTo(range(449))
  // The form doesn't wait for the reload that follows an assignment, so the test polls. Of 449
  // tasks sent, 7 and 300 are still in the reloaded pool, which leaves 447 confirmed.
  await expect.poll(() => assignment.state).toMatchObject({ notice: '已批量派 447 行', left: 2 })
  expect(sent).toEqual([200, 200, 49].map((count) => [count, 31]))
  // Task 450 was never selected, so it is listed but not ticked.
  expect([shown.tasks.map(({ id }) => id), [...ticks.state.ticked]]).toEqual([
    [7, 300, 450],
    [7, 300],
  ])
  // Three requests were sent, but other lists are told to reload just once.
  expect(recorded).toEqual(['changed'])
})

test('the assign dialog stays open if a batch fails halfway, and saving again sends the rest', async () => {
  const { load, assignTo, responses, assignment, sent, shown } = open(
    range(250).map((id) => task(id)),
  )
  await load()
  // The first 200 tasks succeed and the request for the other 50 gets a 404, which the dialog
  // takes to mean that batches aren't available.
  responses.push(okResponse(), errorResponse(404))
  const form = await assignTo(range(250))
  expect([form?.state.problem, assignment.state.batchOff]).toEqual([
    '已派 200 行；其余 50 行：批量派单功能还没开通，先逐行派单',
    true,
  ])
  await form?.save()
  // The second save repeats just the 50 remaining tasks; the 200 assigned ones aren't sent again.
  expect([form?.state.open, sent]).toEqual([false, [200, 50, 50].map((count) => [count, 31])])
  expect(shown.tasks).toEqual([])
})

test('assigning tasks needs a person, and works for one company at a time', async () => {
  const { load, assignTo, assignment, recorded, sent, responses, candidates } = open([
    task(1),
    task(2, { company_id: 'SH01' }),
  ])
  await load()
  await assignTo([])
  await assignTo([1, 2])
  expect([recorded, assignment.state.opened]).toEqual([
    ['info: 先勾选要派的行', 'info: 一次只能批量派同一家公司的行'],
    null,
  ])
  const form = await assignTo([1], null)
  expect(form?.refusalOf('person')).toBe('先选一位负责人')
  expect(sent).toEqual([])
  // The text of a 409 reaches the user, while that of a 500 is replaced with a general message.
  responses.push(errorResponse(409, '这张单等老板拍板'), errorResponse(500, 'Traceback'))
  expect((await assignTo([1]))?.state.problem).toBe('这张单等老板拍板')
  expect((await assignTo([1]))?.state.problem).toBe('数据服务暂时不可用')
  // Person 33 belongs to another company, and person 32, whose role is 老板, isn't offered in either
  // list.
  expect(candidates('SH03')).toMatchObject([{ id: 31, doing: 4, overdue: 1, check: null }])
  // An empty company offers people of all companies. The board has no entry for person 33, so
  // their number of open tasks is null, not 0.
  expect(candidates('').map(({ id, doing }) => [id, doing])).toEqual([
    [31, 4],
    [33, null],
  ])
})

test("the assign dialog shows a single task's title, and doesn't open if the user has to wait for approval", async () => {
  const waiting = { need_approval: true, approved: false }
  const { load, assignment, recorded } = open([
    task(1, waiting),
    task(2, { ...waiting, actions: ['assign'] }),
    task(3),
  ])
  await load()
  // The refused selection has to come first, while `opened` is still null; later it would show the
  // subject of the previous dialog. Task 2 can be assigned despite waiting because its actions
  // include 'assign', and tasks 1 and 3 open together because just one of them waits.
  const named = [[1], [2], [1, 3]].map((ids) => {
    assignment.open(ids)
    return assignment.state.opened?.subject
  })
  expect(named).toEqual([undefined, '任务 2', '已选 2 行，其中 1 行等老板拍板'])
  expect(recorded).toEqual(['info: 这些行等老板拍板，批了才能派'])
})

test('assigning a task that a colleague has just taken needs a second confirmation', async () => {
  const { load, assignTo, sent, taken } = open([task(1)])
  await load()
  // Set after loading, so the list still shows the task as free and only the check before sending
  // finds the new owner.
  taken.by = '许青'
  const form = await assignTo([1])
  expect([form?.state.problem, sent]).toEqual(['许青刚接手这件；还要派给别人，就再确认一次', []])
  await form?.save()
  expect([form?.state.open, sent]).toEqual([false, [[1, 31]]])
})

test('a batch assignment leaves out selected tasks that colleagues have taken meanwhile', async () => {
  const { load, assignTo, assignment, responses, sent, service, view } = open(
    range(250).map((id) => task(id)),
    'hq',
  )
  // Changes the service alone; the model's list stays outdated until its next reload.
  const colleaguesTake = (...ids: number[]) =>
    (service.tasks = service.tasks.filter((each) => !ids.includes((each as { id: number }).id)))
  await load()
  colleaguesTake(2, 3)
  // Tasks 2 and 3 drop out before the first request, which then fails. The second save sends 1 and
  // 4 again and must still report the two missing tasks, so their number has to survive the failed
  // save.
  responses.push(errorResponse(500))
  const form = await assignTo([1, 2, 3, 4])
  await form?.save()
  expect([sent, assignment.state.notice]).toEqual([
    [2, 2].map((count) => [count, 31]),
    '已批量派 2 行；2 行已不在待分配里',
  ])

  colleaguesTake(5, 6)
  const late = await assignTo([5, 6])
  expect(late?.state).toMatchObject({
    open: true,
    problem: '选中的行都已不在待分配里',
  })

  // After a partly failed reload or a change of company, missing tasks don't count as taken.
  colleaguesTake(7, 9)
  // The reload made by the save now stops after 200 tasks. An incomplete list can't prove that
  // task 7 was taken, so both 7 and 8 are sent.
  service.failing = 200
  await assignTo([7, 8])
  service.failing = -1
  await load()
  assignment.open([10, 11])
  const { form: left } = assignment.state.opened ?? expect.fail()
  left.fields.person = 31
  service.tasks = []
  // The pool now belongs to another query than when the dialog opened, so its empty list says
  // nothing about tasks 10 and 11, and both are sent.
  view.company = 'SH01'
  await left.save()
  expect(sent.slice(2)).toEqual([2, 2].map((count) => [count, 31]))
})

test('unassigned tasks are filtered by shop, list and keyword, and counted in the tiles and side list', async () => {
  const { load, shown, state, idsOfSameShop, view } = open(
    [
      task(1),
      task(2, { module: '售后', created_at: '' }),
      task(3, { shop_code: 'erp:9', shop_name: null, title: 'VIP 催单' }),
      task(4, { shop_code: null, shop_name: null, created_at: '2026-03-02' }),
    ],
    'hq',
  )
  await load()
  const ids = () => shown.filtered.map(({ id }) => id)
  // Spaces around the keyword are ignored, and it also matches shop names: the title of task 2
  // doesn't contain it.
  state.filter = { shop: 'suyan_gift', list: '售后', keyword: ' 礼品 ' }
  expect(ids()).toEqual([2])
  const [first] = shown.tasks
  // The tasks of the same shop are taken from the whole list, so task 1 is included although the
  // filter hides it.
  expect(first && idsOfSameShop(first)).toEqual([1, 2])
  state.filter = { ...NO_FILTER, keyword: 'VIP' }
  expect(ids()).toEqual([3])

  expect(poolSentence(shown.groups)).toBe(
    '先派等得最久的店铺；涉及 1 家店，另有线下代发与其他 1 条。',
  )
  expect(poolTiles(shown).map(({ value }) => value)).toEqual(['4', '1', '2', '3'])
  // Task 3 has a shop code but no shop name and goes to the group for other orders. Task 4 has no
  // shop and was created on the board's today, hence 0 days.
  expect(shopOptions(shown.groups, shown.total, shown.maxWait, true)).toMatchObject([
    { label: '全部店铺', line: '4 行', second: '最久等 3 天' },
    { label: '素岩礼品店', line: '2 行' },
    { label: '线下代发与其他' },
    { label: '不分店铺', second: '最久等 0 天' },
  ])
  view.company = 'SH01'
  await expect.poll(() => state.filter).toEqual({ ...NO_FILTER, keyword: 'VIP' })
})

test('exporting a partly loaded list of unassigned tasks reports the total number of tasks', async () => {
  const { load, service, exportRows, saved, recorded } = open(range(300).map((id) => task(id)))
  service.failing = 200
  await load()
  exportRows()
  expect(saved[0]?.slice(0, 3)).toEqual([
    '待分配_2026-03-02.csv',
    ['对象', '店铺', '清单', '等了', '期限'],
    ['任务 1', '素岩礼品店', '催发货', '3 天', '未设期限'],
  ])
  // The first page already gave the total of 300, so the message can name it although the second
  // page failed.
  expect(recorded).toEqual(['success: 已导出 200 行；共 300 行，本次未导出其余行'])
})
