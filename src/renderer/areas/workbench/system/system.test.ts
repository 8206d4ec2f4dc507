/*
 * Tests the readers of the administrators' page with small responses, then the models built on
 * them with fake requests. The readers must turn malformed responses into null, and the models
 * must turn failed requests into texts or messages. The fake answers can be replaced between two
 * calls, which lets one test follow a model from a success to a failure or back. Messages are
 * checked through `recorded` and exported files through `saved`.
 */
import { expect, test, vi } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { accountRows, deliveryRow, heldBackLinesOf } from './check_rows'
import { logRowsOf } from './log_entries'
import { monitorOf } from './monitor_signals'
import { ownerGapsOf } from './owner_gaps'
import { createSystem } from './system_model'
import { createViewAsEntry, viewAsChoicesOf } from './view_as_entry'

// The cases with an error and with an empty heartbeat also say `breached: true`. They must still
// give 没取到, because a limit means nothing without a reliable value.
test.each([
  ['a value within its limit', '正常', { value: 3, breached: false }],
  ['a value beyond its limit', '异常', { value: 3, breached: true }],
  ['a malformed result', '没取到', { value: 3, breached: 'no' }],
  ['an error', '没取到', { value: 3, breached: true, error: '超时' }],
  ['no value', '没取到', { breached: false }],
  [
    'an empty heartbeat',
    '没取到',
    { name: 'heartbeat', value: { age_seconds: null }, breached: true },
  ],
])('a system check with %s has the state %s', (_, state, signal) => {
  expect(monitorOf([signal])?.signals[0]?.state).toBe(state)
})

test('checks are sorted with problems first, and a malformed response is rejected', () => {
  // Listed in the reverse of the expected order, so the test fails without sorting. The second has
  // `key` instead of `name`, and the third has an unknown name, so it is called after its label.
  const signals = [
    { name: 'db', value: 1, breached: false },
    { key: 'scheduler', value: null },
    { name: 'x', label: '调度', value: 1, breached: true },
  ]
  const read = monitorOf({ sampled_at: '2026-03-02T08:00:00+08:00', signals })
  expect(read?.sampledAt).toBe('2026-03-02T08:00:00+08:00')
  expect(read?.signals.map(({ name, state }) => name + state)).toEqual([
    '调度异常',
    '调度没取到',
    '库健康正常',
  ])
  // One entry that isn't an object rejects the whole list; it isn't skipped.
  expect([monitorOf({}), monitorOf([null])]).toEqual([null, null])
})

// Null stands for undecided, in both columns. In the case of the unknown role, `success: false`
// outweighs a result that reads 成功.
test.each([
  [
    'the system role and 未成功',
    { actor_roles: ['boss', 'system'], result: '未成功' },
    false,
    true,
  ],
  [
    'two roles and an unclear result',
    { actor_role: '运营, 老板', result: 'token 失效' },
    true,
    null,
  ],
  ['a boss and "ok"', { actor_roles: '分公司老板', result: 'ok' }, true, false],
  ['an unknown role and no success', { role: '访客', success: false, result: '成功' }, null, true],
  ['no role and an error', { result: 'Error 5' }, null, true],
  ['no role and 办理成功', { result: '办理成功' }, null, false],
])('a log entry with %s is read as human: $2, failed: $3', (_, entry, human, failed) => {
  expect(logRowsOf([entry])).toMatchObject([{ human, failed }])
})

/**
 * An answer of a company whose check is complete. `more` is spread last, so it can override any
 * field.
 */
const gap = (shops_without_owner: number, more: object = {}) => ({
  company: { name: '远帆' },
  shops_ok: true,
  shops_without_owner,
  unassigned_7d: 1,
  ...more,
})
test('shops without an owner are counted only if all companies were checked', () => {
  // The shops add up to 2 + 0 + 4 = 6 and the waiting tasks to 1 + 1 + 1 = 3. A count of 0 is a
  // valid number and doesn't make the sum unknown.
  expect(ownerGapsOf([gap(2), gap(0), gap(4)])).toEqual({ shops: 6, waiting: 3, missing: '' })
  // The second company does send numbers, but they don't count without `shops_ok: true`. No
  // partial sum of 2 is shown; the company is named in `missing` instead.
  expect(ownerGapsOf([gap(2), gap(1, { shops_ok: false })])).toEqual({
    shops: null,
    waiting: null,
    missing: '远帆',
  })
  expect(ownerGapsOf([gap(2), 'busy'])).toBeNull()
})

test('the delivery check lists the held-back messages, even incomplete ones, and an incomplete shop check has no details', () => {
  const time = { created_at: '2026-03-02T08:00:00+08:00' }
  // The blank reason and the blank source must be treated like missing ones. The second record
  // also has no company, which leaves no gap in its line.
  const lines = heldBackLinesOf([
    { id: 1, source_code: 'fenxi', company_id: 'SH02', reason: ' ', ...time },
    { id: 2, source_code: ' ', reason: '店铺没有负责人' },
  ])
  expect(deliveryRow(lines ?? [])).toMatchObject({ count: 2, state: '需核对' })
  expect(deliveryRow(lines ?? []).facts[2]?.text).toBe(
    '经营分析 · 远帆 · 原因暂未提供 · 2026-03-02 08:00:00\n来源暂未提供 · 店铺没有负责人 · 时间暂未提供',
  )
  expect(deliveryRow([])).toMatchObject({ count: 0, state: '无隔离' })
  const [shops] = accountRows({ shops: null, waiting: null, missing: '远帆' })
  expect(shops).toMatchObject({ state: '检查尚未完成', disabledReason: '当前没有可查看的数据' })
})

/**
 * Opens the model with answers that a test can replace later: each request reads its field of
 * `service` when it is called, not when the model is created.
 */
function openSystem() {
  const { deps, recorded, saved } = createTestDeps(personOf('platform_admin'))
  const service = {
    monitor: okResponse([]),
    heldBack: errorResponse(404),
    log: okResponse([{ id: 'a', action: '=1+1', time: '2026-03-02T08:00:00+08:00', result: 'ok' }]),
    // A single company refuses and the others answer, which is enough to make the whole check of
    // shop owners fail.
    gaps: (company: string) => (company === 'SH01' ? errorResponse(403) : okResponse(gap(0))),
  }
  const system = createSystem({
    ...deps,
    requests: {
      monitor: () => Promise.resolve(service.monitor),
      heldBack: () => Promise.resolve(service.heldBack),
      log: () => Promise.resolve(service.log),
      ownerGaps: (company) => Promise.resolve(service.gaps(company)),
    },
  })
  return { system, service, recorded, saved }
}

test('system checks fail independently, and failures with the same reason are reported together', async () => {
  const { system, service } = openSystem()
  service.monitor = errorResponse(404)
  await Promise.all(system.loads.map((load) => load.load()))
  // Status and delivery both failed with 404, so they share one reason; the 403 of the shop owners
  // stands apart. The log was loaded, so it isn't mentioned.
  expect(system.problems).toBe('系统状态、投递：暂时没有这项数据；账号与路由：没有权限查看')
  // The only log entry has no role, so whether a person or the system acted is unknown. Its result
  // `ok` still allows a count of 0 failures.
  expect(system.counts).toEqual({ people: null, system: null, failed: 0 })
})

test('exporting the log loads its latest entries and updates those on the screen, and a failure is reported', async () => {
  const { system, service, recorded, saved } = openSystem()
  await system.exportLog()
  expect(saved).toEqual([
    [
      '操作日志_2026-03-02_最近20条.csv',
      ['时间', '操作人', '角色', '动作', '对象', '结果'],
      ['2026-03-02 08:00:00', '操作人暂未提供', '', '=1+1', '未填写对象', '成功'],
    ],
  ])
  // Exporting before the first load saves the file but puts nothing on the screen. Once the log is
  // loaded, the next export replaces its single entry with the two new ones.
  expect(system.logRows).toHaveLength(0)
  await system.log.load()
  service.log = okResponse([{ action: '派单' }, { action: '验收' }])
  await system.exportLog()
  expect(system.logRows).toHaveLength(2)

  service.log = errorResponse(500)
  await system.exportLog()
  expect(recorded.at(-1)).toBe('error: 导出没成功，请重试')
})

const VIEWS = {
  items: [
    { company_id: 'SH01', company_name: '橙溪', roles: [{ role: 'boss', role_name: '老板' }] },
  ],
}

test('an unknown role invalidates the whole list of roles that the client can be viewed as', () => {
  expect(viewAsChoicesOf(VIEWS)).toMatchObject([{ value: 'SH01:boss', label: '橙溪 · 老板' }])
  // Differs from the valid company in the role, which isn't one to view the client as. The
  // readable first company must not survive on its own, so the result is null.
  const odd = { ...VIEWS.items[0], roles: [{ role: 'admin', role_name: '管理员' }] }
  expect(viewAsChoicesOf([...VIEWS.items, odd])).toBeNull()
})

test('a double click starts viewing as somebody else only once, and the window reloads only after a success', async () => {
  const { deps, recorded } = createTestDeps(personOf('platform_admin', { can_view_as: true }))
  const reload = vi.fn()
  const begin = vi.fn(() => Promise.resolve(errorResponse(503)))
  const entry = createViewAsEntry({
    ...deps,
    views: { options: () => Promise.resolve(okResponse(VIEWS)), begin },
    reload,
  })
  expect(entry.disabledReason).toBe('正在读取可用视角…')
  await entry.choices.load()
  expect(entry.disabledReason).toBe('请选择只读视角')
  entry.choose('SH01:boss')
  // The second call starts while the first is still waiting for `begin`, so the model must ignore
  // it.
  await Promise.all([entry.enter(), entry.enter()])
  expect(begin.mock.calls).toEqual([['SH01', 'boss']])
  expect([recorded, reload.mock.calls]).toEqual([['error: 办理未完成，数据服务暂时不可用'], []])

  begin.mockResolvedValue(okResponse())
  // The choice isn't made again here: it has to outlast the failure, and the failed attempt must
  // not block a new one.
  await entry.enter()
  expect(reload).toHaveBeenCalledOnce()
})

test('while viewing the client as somebody else, the user can’t start another view from the system screen', () => {
  // The person has `can_view_as`, so that permission alone must not be enough while `viewing_as`
  // is set.
  const { deps } = createTestDeps(personOf('hq', { can_view_as: true, viewing_as: true }))
  const options = vi.fn()
  const entry = createViewAsEntry({ ...deps, views: { options, begin: options }, reload: vi.fn() })
  expect([entry.mayViewAs, entry.note]).toEqual([false, '这个账号没有切换视角权限'])
})
