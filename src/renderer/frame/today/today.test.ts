import { beforeEach, expect, test, vi } from 'vitest'
import type { ApiResult } from '../../../shared/records'
import { overdueWindows } from '../../areas/plans/shared/overdue_windows'
import type { Params } from '../../base/requests/api'
import { rowTexts } from './items'
import type { PlanItem } from './items'
import { listsOf } from './lists'
import type { List } from './lists'
import { createToday } from './model'
import type { Today } from './model'

const NOW = Date.parse('2026-03-01T10:00:00+08:00')

const responseOf = (data: unknown): ApiResult => ({
  ok: data !== null,
  status: data === null ? 500 : 200,
  data,
  error: data === null ? '服务忙' : null,
  noAudioReason: null,
})

type Item = [id: number, day: string, clock: string | null, priority?: string]
const itemsOf = (...items: Item[]) => ({
  items: items.map(([id, plan_date, planned_time, priority = 'medium']) => ({
    id,
    title: `事项 ${id}`,
    status: 'pending',
    plan_date,
    planned_time,
    priority,
  })),
})

/** The data of the simulated service; null makes the request fail. */
let due: ReturnType<typeof itemsOf> | null
let late: Readonly<Record<string, unknown>>
let pages: unknown[]
let acceptsStatus = true
let sent: string[]
let errors: string[]
let isHovered: boolean

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  due = itemsOf([1, '2026-03-01', '09:00'])
  late = {}
  pages = [{ items: [] }]
  acceptsStatus = true
  sent = []
  errors = []
  isHovered = false
  return () => vi.useRealTimers()
})

/** The ids in each list, or the text in their place. */
function seenIn(model: Today) {
  const seen = ({ kind, rows, text, failure }: List<{ readonly id: number }>) =>
    kind === 'rows' ? rows.map(({ id }) => id) : text || failure
  const { overdue, due: today, unread } = listsOf(model, 0)
  return { overdue: seen(overdue), today: seen(today), unread: seen(unread) }
}

const open = async () => {
  const today = createToday({
    api: {
      get(path: string, params: Params = {}) {
        sent.push(path)
        return Promise.resolve(responseOf(pages[Number(params.cursor ?? 0)]))
      },
    },
    plan: {
      today: () => Promise.resolve(responseOf(due)),
      tasks({ to }) {
        sent.push('overdue')
        return Promise.resolve(responseOf(to in late ? late[to] : { items: [] }))
      },
      setTaskStatus: (id, status) => {
        sent.push(`${id} ${status}`)
        return Promise.resolve(responseOf(acceptsStatus ? {} : null))
      },
    },
    now: Date.now,
    timers: { setTimeout, clearTimeout: (timer) => clearTimeout(timer as number) },
    showError: (text) => errors.push(text),
    isHovered: () => isHovered,
  })
  await today.refresh(true)
  sent = []
  return today
}

test('overdue items are requested for the last 366 days, in seven date ranges', () => {
  const windows = overdueWindows(NOW)
  expect(windows).toHaveLength(7)
  expect(windows[0]).toEqual({ from: '2025-12-31', to: '2026-02-28' })
  expect(windows[1]).toEqual({ from: '2025-11-01', to: '2025-12-30' })
  expect(windows[6]).toEqual({ from: '2025-02-28', to: '2025-03-05' })
})

test("the drawer shows the five latest overdue items, and sorts today's items by time and priority", async () => {
  due = itemsOf(
    [4, '2026-03-01', null, 'low'],
    [3, '2026-03-01', null, 'high'],
    [2, '2026-03-01', '09:00', 'low'],
  )
  late = {
    '2026-02-28': itemsOf(
      [11, '2026-02-20', null],
      [12, '2026-02-28', '10:00'],
      [13, '2026-02-28', '08:00'],
      [14, '2026-01-02', null],
    ),
    '2025-12-30': itemsOf([15, '2025-12-30', null], [16, '2025-12-01', null]),
  }
  const today = await open()
  expect(seenIn(today)).toMatchObject({ today: [2, 3, 4], overdue: [13, 12, 11, 14, 15] })
  expect(listsOf(today, 0)).toMatchObject({ overdueCount: 6, moreOverdue: true })

  const texts = due.items.map((item) => rowTexts(item, NOW))
  expect(texts[0]).toEqual({ when: '未定时间', tone: 'default' })
  expect(texts[2]).toEqual({ when: '09:00', tone: 'default' })
  expect(rowTexts({ ...due.items[0], plan_date: '2026-02-28' } as PlanItem, NOW)).toEqual({
    when: '02-28',
    tone: 'danger',
  })
})

test('a plan item whose id is a string and whose time has seconds is accepted', async () => {
  const item = { id: '7', title: '补货', status: 'pending', plan_date: '2026-03-01' }
  due = { items: [{ ...item, planned_time: '09:30:00' }] } as never
  const [row] = listsOf(await open(), 0).due.rows
  expect(row && [row.id, rowTexts(row, NOW).when]).toEqual([7, '09:30'])
})

test('a completed item can be undone for four seconds, and the list reloads only after that', async () => {
  due = itemsOf([1, '2026-03-01', '09:00'], [2, '2026-03-01', '10:00'])
  const today = await open()
  const { ticks } = today

  await ticks.complete(1)
  await ticks.complete(1)
  vi.advanceTimersByTime(3900)
  await ticks.undoTask(1)
  expect(ticks.state.rows.size).toBe(0)
  expect(sent).toEqual(['1 completed', '1 pending'])

  await ticks.complete(1)
  due = itemsOf([2, '2026-03-01', '10:00'], [3, '2026-03-01', '11:00'])
  void today.refresh(true)
  await vi.advanceTimersByTimeAsync(3900)
  expect(seenIn(today).today).toEqual([1, 2])
  await vi.advanceTimersByTimeAsync(100)
  expect(seenIn(today).today).toEqual([2, 3])
  await ticks.undoTask(1)
  expect(sent.filter((each) => each.startsWith('1 '))).toHaveLength(3)
})

test('while the pointer is over the rows, completed rows stay but are not counted, and the list is not reloaded', async () => {
  due = itemsOf([1, '2026-03-01', '09:00'], [2, '2026-03-01', '10:00'])
  const today = await open()
  const { ticks } = today
  isHovered = true
  await ticks.complete(1)
  expect(listsOf(today, 0).dueCount).toBe(1)
  vi.advanceTimersByTime(4000)
  await ticks.undoTask(1)
  expect(sent).toEqual(['1 completed'])

  due = itemsOf([2, '2026-03-01', '10:00'], [3, '2026-03-01', '11:00'])
  const reading = today.refresh(true)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(seenIn(today).today).toEqual([1, 2])
  ticks.removeFinished()
  await reading
  expect(seenIn(today).today).toEqual([2, 3])
})

test('a failed completion or undo is reported, and can be repeated', async () => {
  const today = await open()
  const { ticks } = today
  acceptsStatus = false
  await ticks.complete(1)
  expect([errors, ticks.state.rows.size]).toEqual([['完成没成功，请再点一次'], 0])

  acceptsStatus = true
  await ticks.complete(1)
  acceptsStatus = false
  await ticks.undoTask(1)
  expect([errors.at(-1), ticks.state.rows.get(1)]).toEqual(['撤销没成功，请再点一次', 'done'])
  vi.advanceTimersByTime(4000)
  expect(seenIn(today).today).toMatch('今天没有日程')
})

test('an open drawer reloads the overdue items at most every five minutes', async () => {
  const { refresh } = await open()
  await refresh(false)
  expect(sent).toEqual(['/api/hub/inbox'])
  vi.advanceTimersByTime(5 * 60_000)
  await refresh(false)
  expect(sent.filter((path) => path === 'overdue')).toHaveLength(7)
})

const reminder = (id: number, source: string, more: object = {}) => ({
  id,
  source,
  title: `提醒 ${id}`,
  ...more,
})

test('the drawer shows unread reminders of three sources only, the urgent ones first', async () => {
  const others = Array.from({ length: 40 }, (_, at) => reminder(900 - at, 'chat'))
  const plans = Array.from({ length: 10 }, (_, at) => reminder(800 - at, 'plan'))
  const last = [
    reminder(700, 'fenxi', { level: 'urgent' }),
    reminder(699, 'local', { level: 'alert' }),
    null,
  ]
  pages = [
    { items: [...others, ...plans], next_cursor: '1' },
    { items: last, next_cursor: '2' },
  ]
  const today = await open()
  expect(seenIn(today).unread).toEqual([700, 699, 800, 799, 798, 797, 796, 795])
})

test('each list reports its own failure, keeps its rows and can be reloaded separately', async () => {
  const today = await open()
  due = null
  pages = [{}]
  late = Object.fromEntries(overdueWindows(NOW).map(({ to }) => [to, null]))
  await today.refresh(true)
  expect(seenIn(today)).toEqual({
    overdue: '逾期事项没取到：服务忙',
    today: [1],
    unread: '未读提醒没取到：返回的数据不完整',
  })
  expect(listsOf(today, 0).due.failure).toBe('今日待办没取到：服务忙')
  due = itemsOf([5, '2026-03-01', null])
  await today.due.load()
  expect(seenIn(today)).toMatchObject({ today: [5], overdue: '逾期事项没取到：服务忙' })
  expect(listsOf(today, 0).due.failure).toBe('')
})

test('if one of the requests for overdue items fails, the reason is shown with the items of the others', async () => {
  late = { '2026-02-28': itemsOf([11, '2026-02-20', null]), '2025-12-30': null }
  const { overdue } = listsOf(await open(), 0)
  expect(overdue).toMatchObject({ rows: [{ id: 11 }], failure: '逾期事项没取到：服务忙' })
})

test('a list whose entries are all malformed is reported as a failure, not as empty', async () => {
  const odd = { items: [{ number: 1 }] }
  due = odd as never
  pages = [odd]
  late = Object.fromEntries(overdueWindows(NOW).map(({ to }) => [to, odd]))
  expect(seenIn(await open())).toEqual({
    overdue: '逾期事项没取到：返回的数据不完整',
    today: '今日待办没取到：返回的数据不完整',
    unread: '未读提醒没取到：返回的数据不完整',
  })
})

test.each([
  [
    'with an English group label shows the client’s Chinese one',
    { level: 'urgent', group: 'order', group_label: 'Order' },
    ['紧急', 'danger', '订单'],
  ],
  [
    'with Chinese labels shows these labels',
    { level: 'alert', level_label: '要留意', group: 'order', group_label: ' 发货 ' },
    ['要留意', 'warning', '发货'],
  ],
  [
    'of an unknown level and group is shown as 一般, without a group',
    { level: 'constructor', group: 'constructor', group_label: '别的' },
    ['一般', 'default', null],
  ],
])('a reminder %s', async (_case, more, [level, tone, group]) => {
  pages = [{ items: [reminder(1, 'local', more)] }]
  const { unread } = listsOf(await open(), 0)
  expect(unread).toMatchObject({ rows: [{ level, tone, group }] })
})
