/*
 * Runs the recurring tasks model and the form for new rules against mocked plan requests and a
 * clock that the tests can move. The expected dates rest on that clock starting on Monday
 * 2026-03-02, after 09:30 and before 18:00. Tests of the model call `load` first, since its rows,
 * counts and rule names are derived from the two loaded lists. Toasts and exported rows are
 * collected in `recorded` and `saved`, where the tests compare them as plain text.
 */
import { expect, test, vi } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { createRecurring } from './recurring_model'
import { groupRules, GROUPS } from './recurring_rules'
import type { Group } from './recurring_rules'
import { createRuleForm } from './rule_form'

/**
 * Rule 3 has the status `stopped` to show that whatever isn't `active` counts as paused. Rule 4
 * asks for 30 February, a day that never comes, so it has no next run.
 */
const RULES = [
  { id: 1, title: '对账', cron_expr: '0 16 * * 5', status: 'active' },
  { id: 2, title: '看订单', cron_expr: '30 9 * * 1-5', status: 'active' },
  { id: 3, title: '记花费', cron_expr: '0 18 * * *', status: 'stopped' },
  { id: 4, title: '盘点', cron_expr: '0 9 30 2 *', status: 'active' },
  { id: 5, title: '运费', cron_expr: '0 9 1 * *', status: 'active' },
]
/**
 * Item 12 points to a rule that isn't in `RULES`, and item 14 to none at all. The model drops item
 * 14, which leaves the three instances named in the summary.
 */
const ITEMS = [
  { id: 11, title: '看订单', plan_date: '2026-03-03', planned_time: '09:30:00', recurring_id: 2 },
  { id: 12, title: '旧事', plan_date: '2026-03-02', planned_time: null, recurring_id: 99 },
  { id: 13, title: '看订单', plan_date: '2026-03-02', planned_time: '09:30', recurring_id: 2 },
  { id: 14, title: '自己排的', plan_date: '2026-03-02', planned_time: null, recurring_id: null },
]

function open(me = personOf('operator')) {
  const { deps, world, recorded, saved } = createTestDeps(me)
  // Each request is a mock that succeeds by default, so a test can replace a single answer with
  // `mockResolvedValueOnce`.
  const plans = {
    recurring: vi.fn(() => Promise.resolve(okResponse({ items: RULES }))),
    tasks: vi.fn(() => Promise.resolve(okResponse({ items: ITEMS }))),
    updateRecurring: vi.fn(() => Promise.resolve(okResponse({}))),
    deleteRecurring: vi.fn(() => Promise.resolve(okResponse({}))),
  }
  const model = createRecurring({ ...deps, plans, ask: () => Promise.resolve(true) })
  const load = () => Promise.all([model.rules.load(), model.week.load()])
  return { model, plans, load, world, recorded, saved }
}

test('recurring tasks are grouped by cycle, and exported with their next run', async () => {
  const { model, load, saved } = open()
  expect(model.summary).toBe('正在取重复任务。')
  await load()
  const groups = (Object.keys(GROUPS) as Group[]).map((group) =>
    groupRules(group, model.all).map(({ id }) => id),
  )
  // The groups come in the order of `GROUPS`. 每天 is empty because its only candidate, rule 3, is
  // paused; rule 4 has a custom rule and so appears only under all.
  expect(groups).toEqual([[1, 2, 3, 4, 5], [], [1, 2], [5], [3]])
  expect(model.summary).toBe(
    '共 5 条重复任务：生效中 4 条、已暂停 1 条；本周已生成 3 个实例，最近一条是「对账」。',
  )
  model.exportRows()
  expect(saved[0]?.slice(2)).toEqual([
    ['对账', '没有补充说明', '每周五 16:00', '2026-03-06 16:00', '生效中'],
    ['看订单', '没有补充说明', '工作日 09:30', '2026-03-03 09:30', '生效中'],
    ['记花费', '没有补充说明', '每天 18:00', '2026-03-02 18:00', '已暂停'],
    ['盘点', '没有补充说明', '自定义规则（0 9 30 2 *）', '规则看不出下次执行日', '生效中'],
    ['运费', '没有补充说明', '每月 1 号 09:00', '2026-04-01 09:00', '生效中'],
  ])
})

test('plan items name the recurring rule that created them, and a new week loads its own items', async () => {
  const { model, plans, load, world } = open()
  await load()
  const items = model.week.state.data ?? []
  // Sorted by day, and within 2 March the item with a time comes before the one without.
  expect(items.map((item) => [item.id, model.ruleOfItem(item)])).toEqual([
    [13, '工作日 09:30'],
    [12, '规则已删除'],
    [11, '工作日 09:30'],
  ])
  // Seven days in milliseconds, which moves the clock to Monday 9 March and so changes the range
  // that `week` asks for.
  world.now += 7 * 86_400_000
  await load()
  expect(plans.tasks).toHaveBeenLastCalledWith({ from: '2026-03-09', to: '2026-03-15' })
  expect(model.day).toBe('2026-03-09')

  world.now += 7 * 86_400_000
  // The clock has moved to yet another week, so the failed load must not leave the previous week's
  // items on show.
  plans.tasks.mockResolvedValueOnce(errorResponse(500))
  await load()
  expect(model.week.state.data).toBeNull()
})

test('pausing a recurring task shows at once, and a refused request changes nothing', async () => {
  const { model, plans, load, recorded } = open()
  await load()
  const [first] = model.all
  if (!first) throw new Error('no rule')
  // Only the first request is refused. The count stays at 4 after it, and the second `toggle` with
  // the same rule brings it to 3.
  plans.updateRecurring.mockResolvedValueOnce(errorResponse(403))
  await model.toggle(first)
  expect(model.active).toBe(4)
  await model.toggle(first)
  expect(model.active).toBe(3)
  expect(plans.updateRecurring).toHaveBeenLastCalledWith(1, { status: 'paused' })
  expect(recorded).toEqual([
    'error: 状态没改成（没有权限查看）',
    'success: 已暂停，明天及以后还没办的实例已一起删掉',
  ])
})

test('recurring tasks cannot be paused while viewing the client as somebody else', async () => {
  const { model, plans, load } = open(personOf('operator', { read_only: true }))
  await load()
  for (const rule of model.all) await model.toggle(rule)
  expect(plans.updateRecurring).not.toHaveBeenCalled()
})

test('the form for a recurring task previews its next run, and saves the chosen weekdays as a cron rule', async () => {
  // Shadows the imported model factory within this test; here it is the request that stores a new
  // rule.
  const { deps, recorded } = createTestDeps()
  const createRecurring = vi.fn(() => Promise.resolve(okResponse({})))
  const { form, toggleWeekday, weekdays, preview } = createRuleForm({
    ...deps,
    plans: { createRecurring },
  })
  expect(preview()).toBe('每天 09:00，下次是 2026-03-03（明天）09:00')
  await form.save()
  expect(form.refusalOf('title')).toBe('请填写任务标题')

  // 0 is read as Sunday and listed as 7. Adding 1 gives 1, 3 and 7, and toggling 3 then removes
  // it, which leaves 1 and 7. The blank category is left out of the request.
  Object.assign(form.fields, { title: ' 报活动 ', repeat: 'weekly', extra: '0，3', category: ' ' })
  toggleWeekday(1)
  toggleWeekday(3)
  expect(weekdays()).toEqual([1, 7])
  expect(preview()).toBe('每周一、日 09:00，下次是 2026-03-08（周日）09:00')
  await form.save()
  expect(createRecurring).toHaveBeenCalledWith({
    title: '报活动',
    priority: 'medium',
    cron_expr: '0 9 * * 1,7',
  })
  // The save refused for its empty title and the successful one leave a single message between
  // them.
  expect(recorded).toHaveLength(1)
})
