/*
 * Checks the screen for single tasks from the service's records to the rows, action labels and
 * texts. `open` builds the model over one prepared response per source, which a test may replace
 * before it calls `list.load`. The later tests call `stepsOf`, `singleTexts` and `statusTagOf`
 * directly with parsed tasks and need no loading.
 */
import { expect, test } from 'vitest'
import { errorResponse } from '../../../../shared/testing'
import { personOf } from '../../../base/model_kit/testing'
import { listDeps, parsedTask, pageResponse, rawTask } from '../task_list/testing'
import { createSingleTasks } from './single_model'
import { NO_FILTER, statusTagOf, stepsOf } from './single_tasks'
import { singleTexts } from './single_texts'

type Params = Readonly<Record<string, unknown>>

function open(role = 'operator') {
  const { deps, view } = listDeps(personOf(role))
  const requests: Params[] = []
  // Six different tasks, of which four are shown. Task 2 is left out because it has rows, and task
  // 5 because it comes from `biz` without `ai_exec`. Task 1 is in two sources.
  const sources: Record<string, ReturnType<typeof pageResponse>> = {
    oa: pageResponse([rawTask(1), rawTask(2, { has_rows: true }), rawTask(3, { tier: 'must' })]),
    chat: pageResponse([
      rawTask(1, { source: 'chat', title: '新标题' }),
      rawTask(4, { overdue: true }),
    ]),
    biz: pageResponse([
      rawTask(5, { source: 'biz' }),
      rawTask(6, { source: 'biz', ai_exec: true, shop_code: 'tm_1', company_name: '橙溪' }),
    ]),
  }
  const model = createSingleTasks({
    ...deps,
    todos: {
      list: async (params = {}) => {
        requests.push(params)
        // A source without a prepared response fails, and with it the whole list.
        return sources[String(params.source)] ?? errorResponse(500)
      },
    },
    // Task 6 has only a shop code, so its shop name has to come from here.
    shopNames: () => new Map([['tm_1', '橙溪天猫店']]),
  })
  return { ...model, requests, sources, view }
}

test('tasks of all sources are merged and sorted by tier, with overdue tasks first in each tier', async () => {
  const { list, shown, requests } = open()
  await list.load()
  // Task 3 leads by its tier `must`. The others share a tier, in which the overdue task 4 comes
  // first.
  expect(shown.rows.map(({ id }) => id)).toEqual([3, 4, 1, 6])
  // Task 1 appears once, with the title from `chat` instead of the one from `oa`.
  expect(shown.rows[2]?.title).toBe('新标题')
  expect(requests[0]).toEqual({
    scope: 'mine',
    status: 'open,in_progress,blocked,check',
    single_only: true,
    source: 'oa',
    limit: 200,
  })
})

test('if the sources fail, the list fails and shows each reason once', async () => {
  const { list, sources } = open()
  // 500 and 503 have the same message, so three failures give two reasons.
  Object.assign(sources, {
    oa: errorResponse(403),
    chat: errorResponse(500),
    biz: errorResponse(503),
  })
  await list.load()
  expect(list.state).toMatchObject({
    kind: 'failed',
    text: '没有权限查看；数据服务暂时不可用',
  })
})

// The shop name is found through the shop code of task 6, and the spaces around the task number
// are ignored. No task here has an owner, so 未分配 finds all four.
test.each([
  ['part of a shop name', { keyword: '橙溪天猫' }, [6]],
  ['a task number', { keyword: ' T-4 ' }, [4]],
  ['the owner 未分配', { keyword: '未分配' }, [3, 4, 1, 6]],
  ['the tier 必办', { tier: 'must' }, [3]],
  ['the option 只看已逾期', { due: 'overdue' }, [4]],
  ['both source and status', { source: 'biz', status: 'open' }, [6]],
  ['an urgency that no task has', { urgency: 'urgent' }, []],
])('filtering 单件任务 by %s shows the tasks $2', async (_, filter, ids) => {
  const { list, state, shown } = open()
  await list.load()
  // The filter is replaced as a whole, because the model doesn't notice changes inside it.
  state.filter = { ...NO_FILTER, ...filter }
  expect(shown.rows.map(({ id }) => id)).toEqual(ids)
})

test('the scope text names the company and shop chosen in the top bar', () => {
  const { scopeText, state, view } = open('hq')
  expect([state.scope, scopeText('全集团')]).toEqual(['all', '全集团'])
  // The view changes after the model was created, so `scopeText` has to read it at each call. The
  // chosen company and shop replace 全集团, but are added to 只看我的.
  Object.assign(view, { company: 'SH01', shop: 'tm_1' })
  expect([scopeText('全集团'), scopeText('只看我的')]).toEqual([
    '橙溪 · 旗舰店',
    '只看我的 · 橙溪 · 旗舰店',
  ])
})

/**
 * The user's own task in progress, the only kind in these cases that offers 提交.
 */
const MINE = { owner_is_me: true, status: 'in_progress', can_report: true }
const RIGHTS = { readOnly: false, canOpen: true, canAskAi: true }

// The expected labels also fix the order of the steps. A read-only user keeps just opening and
// asking the AI, whatever actions the service allows; without the rights to open and ask, only the
// service's own action is left.
test.each([
  [
    'an unclaimed task',
    { actions: ['claim', 'assign'], can_report: true },
    RIGHTS,
    '接单 回报 打开 改派 问 AI',
  ],
  [
    "the user's own task",
    { ...MINE, actions: ['block', 'drop'] },
    RIGHTS,
    '回报 提交 打开 阻塞 申请不做 问 AI',
  ],
  ['a blocked task', { status: 'blocked', actions: ['resume'] }, RIGHTS, '继续处理 打开 问 AI'],
  ['a task that can only be dropped', { actions: ['drop'] }, RIGHTS, '打开 申请不做 问 AI'],
  [
    'a task shown to a read-only user',
    { ...MINE, actions: ['drop'] },
    { ...RIGHTS, readOnly: true },
    '打开 问 AI',
  ],
  [
    'a task for a user who can open neither its details nor the AI',
    { actions: ['assign'] },
    { ...RIGHTS, canOpen: false, canAskAi: false },
    '改派',
  ],
])('单件任务: %s has the actions $3', (_, task, rights, labels) => {
  const steps = stepsOf(parsedTask(1, task), rights)
  expect(steps.map(({ label }) => label).join(' ')).toBe(labels)
})

test('the texts of 单件任务 show the task counts, and 缺数 instead of 0 until the tasks have loaded', () => {
  const view = { role: null, whose: '', widestScope: '', missing: '缺数' }
  // Both tasks have id 1, but the texts count entries and don't merge them. The first is overdue
  // and waits to be claimed; the second is urgent and waits for acceptance.
  const tasks = [
    parsedTask(1, { overdue: true, updated_at: '2026-03-02T08:00' }),
    parsedTask(1, { status: 'check', urgency: 'urgent', updated_at: '2026-03-01T09:00' }),
  ]
  const texts = singleTexts({ ...view, tasks, rows: [] })
  expect(texts.conclusion).toBe(
    '共 2 件单件任务：待接 1 件、进行中 0 件、待验收 1 件；逾期 1 件要今天催，紧急 1 件先办。',
  )
  // The first fact counts `rows`, which is empty here, while its date is the latest update among
  // `tasks`. The group counts `tasks`, hence 2.
  expect([texts.facts[0], texts.groups[1]]).toEqual([
    '共 0 件；任务更新截至 2026-03-02',
    { value: 'oa', label: '办公', count: '2', second: '逾期 1', late: true },
  ])
  // Null means not loaded, unlike an empty list. The tile gets null rather than the text for a
  // missing number.
  const none = singleTexts({ ...view, tasks: null, rows: [] })
  expect([none.facts[0], none.groups[1]?.count, none.tiles[3]?.value]).toEqual([
    '共 缺数 件；任务更新截至 缺数',
    '缺数',
    null,
  ])
})

test('the status tag shows 已逾期 for an overdue task and 进行中 for an unknown status', () => {
  // Every plain object inherits a property `constructor`, so a careless lookup of this status in a
  // table of labels would find a function instead of nothing.
  const states = [{ overdue: true }, { status: 'blocked' }, { status: 'constructor' }]
  expect(states.map((task) => statusTagOf(parsedTask(1, task)))).toEqual([
    '已逾期',
    '阻塞',
    '进行中',
  ])
})
