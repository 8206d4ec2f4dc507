/*
 * Runs the model of the 我派出的 screen against a fake list and fake nudges, and checks its counts,
 * filters, texts and messages. The helper open loads the list once before it returns, so each test
 * starts with data and with one read already counted. Items and counts have to agree: if fewer
 * items than counted have loaded, the overdue counts of the stages become 缺数.
 */
import { expect, test } from 'vitest'
import { shallowReactive } from 'vue'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { personOf } from '../../../base/model_kit/testing'
import { listDeps, pageResponse, rawTask } from '../task_list/testing'
import { createDispatched } from './dispatched_model'

/**
 * The four statuses add up to 7, the length of ITEMS. The overdue count isn't part of that sum.
 */
const COUNTS = { open: 3, in_progress: 2, blocked: 1, check: 1, overdue: 2 }
/**
 * Tasks 1 and 6 are overdue, one waiting and one blocked. Task 7 is the only one that can't be
 * nudged.
 */
const ITEMS = ['open', 'open', 'open', 'in_progress', 'in_progress', 'blocked', 'check'].map(
  (status, at) =>
    rawTask(at + 1, {
      title: `任务 ${at + 1}`,
      status,
      overdue: at === 0 || at === 5,
      actions: at < 6 ? ['nudge'] : [],
    }),
)

async function open(items = ITEMS, counts: Readonly<Record<string, number>> = COUNTS) {
  const { deps, recorded } = listDeps(personOf('branch_boss'))
  const nudged: unknown[] = []
  const read = { times: 0 }
  // Reactive, so that the computed texts follow when a test changes canOpenEnded. Ids start at 1,
  // so 0 refuses nobody.
  const world = shallowReactive({ refuses: 0, canOpenEnded: true })
  const model = createDispatched({
    ...deps,
    canOpenEnded: () => world.canOpenEnded,
    todos: {
      list: async () => {
        read.times += 1
        return pageResponse(items, counts)
      },
      nudge: async (id) => {
        nudged.push(id)
        return id === world.refuses ? errorResponse(409, '刚催过，一小时后再催') : okResponse()
      },
    },
  })
  await model.list.load()
  return { ...model, nudged, recorded, world, read }
}

test("stages show the service's counts, and how many of their tasks are overdue", async () => {
  const { shown } = await open()
  // 进行中 joins 2 in progress and 1 blocked to 3. 已闭环 has neither a count nor an overdue text.
  const counts = shown.texts.groups.map(({ count, second }) => [count, second])
  expect(counts).toEqual([
    ['7', '逾期 2'],
    ['3', '逾期 1'],
    ['3', '逾期 1'],
    ['1', '逾期 0'],
    ['缺数', undefined],
  ])
  expect(shown.texts.conclusion).toMatch(/^我派出去还没结束的 7 件：还有 3 件没人接，逾期 2 件/)
})

test('missing counts are shown as 缺数, as is the overdue count of an incomplete list', async () => {
  const { shown } = await open(ITEMS, {})
  expect(shown.texts.tiles.map(({ value, note }) => [value, note?.slice(0, 6)])).toEqual(
    Array(4).fill([null, '已结束数缺数']),
  )
  // Six items against a count of 7: the count 3 still stands, but a late task could be absent from
  // the list.
  const { shown: some } = await open(ITEMS.slice(1), COUNTS)
  expect(some.texts.tiles[0]).toMatchObject({
    value: '3',
    note: '逾期缺数 · 没人接要改派',
  })
})

test('without access to ended tasks, their stage, tile and notes are left out', async () => {
  const { shown, world } = await open()
  expect(shown.texts.groups).toHaveLength(5)
  world.canOpenEnded = false
  expect(shown.texts.groups.map(({ value }) => value)).toEqual(['all', 'wait', 'doing', 'check'])
  expect(shown.texts.tiles).toHaveLength(3)
  expect(JSON.stringify(shown.texts)).not.toContain('已结束与回查结果')
})

test('the list is filtered by stage, status and search text', async () => {
  const { shown, state } = await open()
  const rows = () => shown.rows.map(({ id }) => id)
  state.stage = 'doing'
  expect(rows()).toEqual([4, 5, 6])
  state.filter = { status: 'blocked', keyword: 'T-6' }
  expect(rows()).toEqual([6])
  // This stage has no statuses, so no task can match it, whatever the filter says.
  state.stage = 'closed'
  expect(rows()).toEqual([])
  const { shown: none, state: chosen } = await open(ITEMS.slice(3))
  chosen.stage = 'wait'
  expect(none.texts.empty).toBe('当前筛选下没有你派出的事')
})

test('a nudge shows the owner or the reason for a refusal, and reloads the list', async () => {
  const { nudge, shown, recorded, world, nudged, read } = await open()
  const [task] = shown.rows
  if (!task) throw new Error('no task')
  await nudge(task)
  world.refuses = 1
  await nudge(task)
  expect([nudged, recorded]).toEqual([
    [1, 1],
    ['success: 已催办：未分配', 'warning: 「任务 1」没催成：刚催过，一小时后再催'],
  ])
  // One read by open and one after each nudge, the refused one included.
  expect(read.times).toBe(3)
})

test('batch nudges skip tasks that cannot be nudged, and refused nudges can be retried', async () => {
  const { ticks, nudgeTicked, recorded, world, nudged } = await open()
  ticks.tick(new Set([1, 2, 7]))
  world.refuses = 2
  await nudgeTicked()
  // Task 7 is turned down before sending, so it never appears in nudged. Together with the refused
  // task 2 that makes the 2 failures of the warning.
  expect([...ticks.state.reasons]).toEqual([
    [7, '当前不能催办'],
    [2, '刚催过，一小时后再催'],
  ])
  world.refuses = 0
  ticks.tick(new Set([2]))
  await nudgeTicked()
  expect(nudged).toEqual([1, 2, 2])
  expect(recorded).toEqual([
    'warning: 2 件没催成，「任务 2」：刚催过，一小时后再催',
    'success: 已催 1 件',
  ])
})
