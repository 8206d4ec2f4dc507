/*
 * Follows service records through the team code to what the screens show: boards and tasks are
 * parsed, then become acceptance rows, shop groups and the text of the team scope. Several cases
 * pass incomplete or malformed values, to pin down whether these are dropped, turn into null or
 * get a substitute text. The last test runs nudging against a queue of prepared responses and a
 * clock that it moves itself, so its calls depend on their order.
 */
import { expect, test } from 'vitest'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { taskOf } from '../../tasks/shared/task'
import { checkRowOfBoard, checkRowOfTask } from './acceptance_row'
import { boardItemOf, groupOf, parseBoard, poolTasksOf } from './board'
import { createNudging } from './nudging'
import { createTeamScope } from './team_scope'
import { countGroupsOf, maxWaitOf, overDaysOf, shopGroupsOf, waitDaysOf } from './team_texts'

/**
 * A small record that the parsers accept. `more` is spread last, so a test can override any field,
 * even with an invalid value.
 */
const item = (more: object = {}) => ({
  id: 1,
  title: '催发货',
  detail: '',
  status: 'open',
  actions: [],
  ...more,
})

test('parseBoard skips invalid rows, and rejects a board whose date or people are invalid', () => {
  // Of the three items only the first stays: one has a string as its id, one a blank title. The
  // second person is dropped for lack of a name, and the rate '90' becomes null because it is a
  // string.
  const raw = {
    today: '2026-03-02T08:00:00+08:00',
    focus: [{ key: 'check', items: [item(), item({ id: '12' }), item({ title: ' ' })] }],
    people: [{ person: { id: 3, name: '许青' }, doing: 4, rate: '90' }, { person: { id: 4 } }],
  }
  const board = parseBoard(raw)
  expect(board).toMatchObject({
    today: '2026-03-02',
    counts: { open: null },
    people: [{ id: 3, name: '许青', doing: 4, rate: null }],
  })
  expect(groupOf(board, 'check').map(({ id }) => id)).toEqual([1])
  expect([parseBoard({ ...raw, today: 5 }), parseBoard({ ...raw, people: null })]).toEqual([
    null,
    null,
  ])
})

test('the automatic check of a task shows its first snapshot with a result', () => {
  // The first snapshot has no check_value, so the second one is shown although it comes later.
  const snapshots = [
    { metric: 'a', before_value: 10 },
    { metric_label: '销售额', before_value: 3, check_value: 5 },
  ]
  // The first record has no check field at all, the second has one that is null. Only the second
  // counts as checked by the service.
  const labels = [{}, { check_state: null }, { check_ready: true, check_snapshots: snapshots }]
  expect(labels.map((more) => boardItemOf(item(more))?.program)).toMatchObject([
    { known: false, label: '' },
    { known: true, label: '还没核对', detail: '' },
    { ready: true, label: '程序已核对', detail: '销售额：3 → 5' },
  ])
})

test('an acceptance row shows the reason for a drop request, and a listed task can be accepted or rejected', () => {
  // Both texts are set, so the expected feedback proves that drop_reason wins over submit_note for
  // a drop request.
  const dropRequest = { check_kind: 'drop', drop_reason: '已经下架', submit_note: '改好了' }
  const board = boardItemOf(item({ shop_code: 'abc', ...dropRequest, can: { accept: true } }))
  // The expected row allows accepting although can.accept is false here, so that flag doesn't
  // decide it for a listed task.
  const task = item({ status: 'check', can: { accept: false }, actions: ['nudge'], reported: true })
  expect(board && checkRowOfBoard(board)).toMatchObject({
    shop: '店铺名称缺数',
    checkKind: 'drop',
    feedback: '已经下架',
    actions: { accept: true },
  })
  expect(checkRowOfTask(taskOf(task) ?? expect.fail(), task)).toMatchObject({
    shop: '不分店铺',
    feedback: '回报见详情',
    actions: { accept: true, reject: true, nudge: true },
  })
})

test('unassigned tasks are grouped by shop, each group with its longest wait', () => {
  // The codes x:1 and y:2 don't belong to collected shops, so both tasks land in the offline
  // group. The date 'soon' can't be read and is left out of the longest wait, which is 10 days
  // from February 20 to March 2.
  const tasks = poolTasksOf([
    item({ shop_code: 'x:1', created_at: '2026-02-20' }),
    item({ shop_code: 'y:2', created_at: 'soon' }),
    item({ created_at: '2026-03-01T10:00:00Z' }),
    item({ shop_code: 'tm_flag', shop_name: '天猫店' }),
  ])
  const today = '2026-03-02'
  // Real shops rank -1 in LAST_KEYS, ahead of the offline group at 0 and the tasks without a shop
  // at 1.
  expect(shopGroupsOf(tasks, today)).toMatchObject([
    { label: '天猫店', count: 1, maxWait: null },
    { label: '线下代发与其他', count: 2, maxWait: 10 },
    { label: '不分店铺', count: 1, maxWait: 1 },
  ])
  // The known waits are 10 and 1 days, and only the first reaches the limit of 3.
  expect([maxWaitOf(tasks, today), overDaysOf(tasks, today, 3)]).toEqual([10, 1])
  // A creation date after today counts as no wait, not as a negative one; a missing date gives
  // null.
  expect([waitDaysOf('2026-03-09', today), waitDaysOf('', today)]).toEqual([0, null])
  expect(countGroupsOf(['b', ' a', 'a ', ' '])).toEqual([
    { key: 'a', count: 2 },
    { key: 'b', count: 1 },
  ])
})

// Each row holds the case name, the person, the company in the top bar, the expected company, the
// expected scope text and whether the scope is read-only. The top bar counts for head office
// alone: the boss keeps SH03 although SH04 is chosen there.
test.each([
  [
    'head office with a chosen company',
    personOf('hq'),
    'SH04',
    'SH04',
    '全集团 · 当前 墨棠',
    false,
  ],
  ['head office', personOf('hq'), '', '', '全集团', false],
  ['a boss', personOf('branch_boss'), 'SH04', 'SH03', '范围：素岩', false],
  [
    'an administrator',
    personOf('platform_admin', { company_id: null }),
    'SH04',
    '',
    '平台管理员只读 · 全集团',
    true,
  ],
  [
    'head office viewing the client as a boss',
    personOf('hq', { viewing_as: true, view_role: 'branch_boss', view_company_id: 'SH01' }),
    '',
    'SH01',
    '范围：橙溪',
    true,
  ],
])('the team scope of %s reads $4', (_, me, top, company, text, readOnly) => {
  const { deps, view } = createTestDeps(me)
  view.company = top
  const scope = createTeamScope(deps)
  // The pattern is anchored at the end only, so the role name before the dot isn't checked.
  expect(scope).toMatchObject({
    company,
    identity: expect.stringMatching(` · ${text}$`) as string,
    readOnly,
  })
})

test('nudging again after a failed run skips the tasks that the first run has reached', async () => {
  const { deps, recorded, world } = createTestDeps()
  const sent: (readonly number[])[] = []
  // Taken one per chunk, in this order: the first run uses two, the second run the third. Once the
  // queue is empty, the stub accepts everything.
  const responses: ApiResult[] = [
    okResponse({ nudged: 90 }),
    errorResponse(404),
    okResponse({ nudged: 50, skipped: [{}] }),
  ]
  // Empties the record as it reads it, so each call reports only the chunks sent since the call
  // before.
  const lengths = () => sent.splice(0).map(({ length }) => length)
  const { nudge } = createNudging({
    ...deps,
    readOnly: () => false,
    duban: {
      nudge(ids) {
        sent.push(ids)
        return Promise.resolve(responses.shift() ?? okResponse())
      },
    },
  })
  const ids = Array.from({ length: 150 }, (_, at) => at)
  // The repeated id 1 is removed first, so 150 ids go out as chunks of 100 and 50. The second
  // chunk fails, which leaves 100 ids remembered as reached.
  expect(await nudge([...ids, 1])).toBeNull()
  expect(await nudge(ids)).toBe('已催 50 件，跳过 1 件')
  expect([lengths(), recorded]).toEqual([[100, 50, 50], ['error: 接口未开通']])

  // Tasks that a failed run has reached can still be nudged singly. An hour later, all tasks are
  // sent again.
  responses.push(okResponse(), errorResponse(500))
  // The completed retry has cleared the memory, so this run starts with all 150 ids again and
  // fails at its second chunk.
  await nudge(ids)
  await Promise.all([nudge([1]), nudge([2])])
  expect(lengths()).toEqual([100, 50, 1, 1])
  // An hour is beyond the ten minutes of RETRY_MS. Without this step the next run would send only
  // the 50 ids that weren't reached.
  world.now += 3_600_000
  await nudge(ids)
  expect(lengths()).toEqual([100, 50])
})
