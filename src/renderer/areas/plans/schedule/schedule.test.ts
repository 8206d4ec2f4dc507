/*
 * Tests the schedule from its pure parts up to the whole model. The first tests call the postpone
 * choices, the lanes and the time checks directly. The later ones use `open`, which builds a model
 * on stubbed requests with a clock and an outage switch that a test can change midway. They then
 * compare the lists, the lane, the requests sent and the toasts recorded.
 */
import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import { rescheduleIssue, timeIssue } from '../dialogs/plan_times'
import { planTaskOf, planTasksOf } from '../shared/plan_task'
import type { PlanTask } from '../shared/plan_task'
import { laneTasks } from './lanes'
import { postponeAction } from './plan_actions'
import { postponeChoices } from './postpone'
import { createSchedule } from './schedule_model'
import { daySummary, dueText, failedBeside, laneOptions } from './schedule_texts'

/**
 * An entry as the service would send it: pending and all-day unless a test says otherwise. `more`
 * comes last, so it can override the status.
 */
const raw = (id: number, plan_date: string, planned_time: string | null = null, more = {}) => ({
  id,
  title: `事 ${id}`,
  status: 'pending',
  plan_date,
  planned_time,
  ...more,
})
/**
 * Runs the entry through the real reader, so the tests work on items in the form the model gets.
 * The cast holds as long as the entry is valid.
 */
const task = (...parts: Parameters<typeof raw>) => planTaskOf(raw(...parts)) as PlanTask

/**
 * The fixed +08:00 offset makes the results independent of the time zone of the machine.
 * 2025-03-10 is a Monday, so its week ends on 03-16.
 */
const at = (time: string, day = '2025-03-10') => Date.parse(`${day}T${time}:00+08:00`)
/**
 * Joins label and time, so that one string per choice checks the order, the wording and the
 * computed time.
 */
const choiceTexts = (item: PlanTask, now: number) =>
  postponeChoices(item, now).map(({ label, when }) => `${label} · ${when}`)

test.each([
  [
    'an item of today keeps its length',
    task(1, '2025-03-10', '09:00:00', { end_time: '10:00' }),
    at('10:20'),
    [
      '30 分钟 · 今天 10:50-11:50',
      '1 小时 · 今天 11:20-12:20',
      '2 小时 · 今天 12:20-13:20',
      '今晚 · 今天 20:00-21:00',
      '明天 · 明天 09:00-10:00',
      '下周一 · 03-17 09:00',
    ],
  ],
  [
    'an item late in the evening gets no choices that run past midnight',
    task(1, '2025-03-10', '23:00', { end_time: '23:45' }),
    at('22:50'),
    ['明天 · 明天 23:00-23:45', '下周一 · 03-17 23:00'],
  ],
  [
    'an all-day item of yesterday can move to today',
    task(1, '2025-03-09'),
    at('10:00'),
    ['今晚 · 今天 20:00', '今天 · 今天 全天', '明天 · 明天 全天', '下周一 · 03-17 全天'],
  ],
  [
    'an item of a later day is postponed from its own time',
    task(1, '2025-03-16', '22:30'),
    at('10:00'),
    [
      '30 分钟 · 03-16 23:00',
      '1 小时 · 03-16 23:30',
      '往后一天 · 03-17 22:30',
      '下周一 · 03-17 22:30',
    ],
  ],
  [
    'a completed item has no choices',
    task(1, '2025-03-10', null, { status: 'completed' }),
    at('10:00'),
    [],
  ],
])('postponing: %s', (_, item, now, choices) => {
  expect(choiceTexts(item, now)).toEqual(choices)
})

// The overdue item is in the week's data too, but is expected in the late lane rather than in the
// week lane, so it isn't listed twice.
test('schedule lanes with several days are sorted by day, and overdue items have their own lanes', () => {
  const late = task(1, '2025-03-10', '09:00', { overdue: true })
  const lists = {
    today: [],
    tomorrow: [],
    week: [task(2, '2025-03-12', '08:00'), task(3, '2025-03-11', '18:00'), late],
    overdue: [late, task(4, '2025-01-02')],
  }
  const ids = (lane: 'week' | 'late' | 'yearLate') => laneTasks(lane, lists).map(({ id }) => id)
  expect({ week: ids('week'), late: ids('late'), yearLate: ids('yearLate') }).toEqual({
    week: [3, 2],
    late: [1],
    yearLate: [1, 4],
  })
})

// The second check in the body uses a date before today, so the issue must name the date whatever
// the times are.
test.each([
  ['no times are valid', '', '', null],
  ['a start without an end is valid', '09:00', '', null],
  ['an end without a start is refused', '', '10:00', '填了结束时间，请先填开始时间'],
  ['an end that is not after the start is refused', '10:00', '10:00', '结束时间要晚于开始时间'],
  ['malformed times are refused', '9', '8', '开始时间格式不对，请重新选择'],
])('moving a plan item checks the date first, then the times: %s', (_, start, end, text) => {
  expect(timeIssue({ start, end })?.text ?? null).toBe(text)
  expect(rescheduleIssue({ date: '2025-03-09', start, end }, '2025-03-10')?.field).toBe('date')
})

/**
 * Builds a schedule at 10:00 on 2025-03-10. Nothing is loaded until a test calls `load`, which
 * lets tests look at the state before the first answer.
 */
function open() {
  const { deps, recorded, world: clock } = createTestDeps(undefined, '2025-03-10T10:00:00+08:00')
  // Extends the clock object itself instead of copying it, so setting `world.now` also moves the
  // time the model sees.
  const world = Object.assign(clock, { isDown: false })
  // The same item is in today's and the week's answers, so tests can check that a change reaches
  // both lists.
  const late = raw(2, '2025-03-10', null, { overdue: true })
  const items = {
    today: [raw(1, '2025-03-10', '19:00'), late],
    week: [late],
    far: [raw(9, '2024-12-01')],
  }
  // Collects the write requests with their arguments, and 'noted' when the model reports a
  // postponement, in the order they happen.
  const sent: unknown[][] = []
  const write =
    (name: string) =>
    (...args: unknown[]) => {
      sent.push([name, ...args])
      return Promise.resolve(okResponse())
    }
  const model = createSchedule({
    ...deps,
    ask: () => Promise.resolve(true),
    onPostponed: () => void sent.push(['noted']),
    plans: {
      today: () =>
        Promise.resolve(world.isDown ? errorResponse(500) : okResponse({ items: items.today })),
      // Tomorrow fails in every test, with or without the outage, which gives a lane that failed
      // beside others that loaded.
      tomorrow: () => Promise.resolve(errorResponse(500)),
      goals: () => Promise.resolve(okResponse({ items: [] })),
      shifts: () => Promise.resolve(errorResponse(404)),
      // Filters by the requested dates, so the item of 2024-12-01 is missing from the week but is
      // found by requests that reach further back.
      tasks: ({ from, to }) => {
        const found = [...items.week, ...items.far].filter(
          ({ plan_date }) => plan_date >= from && plan_date <= to,
        )
        return Promise.resolve(world.isDown ? errorResponse(500) : okResponse({ items: found }))
      },
      setTaskStatus: write('status'),
      reschedule: write('move'),
      deleteTask: write('delete'),
    },
  })
  const load = () =>
    Promise.all(
      [model.loads.today, model.loads.tomorrow, model.loads.week, model.loads.overdue].map((each) =>
        each.load(),
      ),
    )
  return { model, load, recorded, sent, world, items }
}

test('postponing starts from the current time, and refuses a choice that has passed', async () => {
  const { model, load, recorded, sent, world } = open()
  await load()
  const [first] = model.rows
  if (!first) throw new Error('no row')
  // The item starts at 19:00 and it is now 19:30, so the 30 minutes count from now and give 20:00,
  // not 19:30.
  world.now = at('19:30')
  await model.postpone(first, 'm30')
  expect(sent[0]).toEqual([
    'move',
    1,
    { plan_date: '2025-03-10', planned_time: '20:00', end_time: null },
  ])
  // At 20:01 the evening choice no longer exists, so the model warns instead of sending a request.
  world.now = at('20:01')
  await model.postpone(first, 'tonight')
  expect(recorded).toEqual([
    'success: 已推迟到今天 20:00',
    'warning: 这个档位已经过时了，请重新选一个',
  ])
})

test('a link opens a plan item even if it is months old, unless another link is opened meanwhile', async () => {
  const { model, load, recorded, world } = open()
  await load()
  // Item 9 is in no list, so it is searched for in windows of 62 days. The first goes back to
  // 2025-01-08, and the second, from 2024-11-07, contains 2024-12-01.
  await model.focus(9)
  expect([model.state.opened?.id, model.state.lane]).toEqual([9, 'week'])
  // Not found gives an info toast while the requests succeed, and an error with the reason once
  // they fail.
  await model.focus(77)
  world.isDown = true
  await model.focus(77)
  expect(recorded).toEqual([
    'info: 这条日程不在近一年里，或已经删掉了',
    'error: 这条日程没取到（数据服务暂时不可用）',
  ])
  // Item 2 is already in a list and needs no request, so the later link takes effect while the
  // search for item 9 is still running.
  const slow = model.focus(9)
  await model.focus(2)
  await slow
  expect([model.state.opened?.id, model.state.lane]).toEqual([2, 'late'])
})

test('completed and moved plan items are updated before the lists reload', async () => {
  const { model, load } = open()
  await load()
  const [first, second] = model.rows
  if (!first || !second) throw new Error('no rows')
  // Completing the item clears its overdue mark, which empties the late lane, while the item stays
  // in today's rows.
  await model.toggleDone(second)
  expect(model.late).toEqual([])
  expect(model.rows.map(({ status }) => status)).toEqual(['pending', 'completed'])
  await model.postpone(first, 'tomorrow')
  expect(model.rows.map(({ id }) => id)).toEqual([2])
  // 2025-03-17 is the Monday after the loaded week, so the item leaves the week's list.
  model.moved(second, { plan_date: '2025-03-17', planned_time: null, end_time: null })
  expect(model.lists.week).toEqual([])
})

test('a link to overdue items shows those of this week, or of the past year if this week has none', async () => {
  const { model, load, items } = open()
  await load()
  await model.focus(null)
  expect(model.state.lane).toBe('late')
  // Without the week's item, the overdue item of 2024-12-01 is what remains, so the link leads to
  // the lane of the past year.
  items.week = []
  await load()
  await model.focus(null)
  expect(model.state.lane).toBe('yearLate')
})

test('schedule lanes that failed to load are shown as unknown, not as empty', async () => {
  const { model, load, recorded, world } = open()
  expect(daySummary(model)).toBe('正在取今天的日程。')
  model.exportRows()
  world.isDown = true
  await load()
  expect(laneOptions(model).at(-1)).toMatchObject({ label: '近一年逾期', count: '取不到' })
  // The overdue list has no data after the failure. That is not the same as an empty list, so the
  // lane with the failed load is chosen, where the user can see the reason.
  await model.focus(null)
  expect(model.state.lane).toBe('yearLate')
  world.isDown = false
  await load()
  expect(laneOptions(model).map(({ count }) => count)).toEqual([2, '取不到', 1, '—', 1, 1])
  expect(dueText(model)).toBe('—')
  expect(failedBeside(model).map(({ text }) => text)).toEqual(['明天的日程：数据服务暂时不可用'])
  // The failure of the shown lane isn't repeated among those beside it.
  model.state.lane = 'tomorrow'
  expect(failedBeside(model)).toEqual([])
  model.exportRows()
  expect(recorded).toEqual(['info: 正在读取，请稍候', 'error: 数据服务暂时不可用'])
})

test('on a new day the schedule drops the old items, even if loading fails', async () => {
  const { model, load, world } = open()
  await load()
  // Thursday of the same week: the week's list is dropped too, because the lists belong to a date
  // and not to a week.
  world.now = at('08:00', '2025-03-13')
  world.isDown = true
  await load()
  expect(model.day).toBe('2025-03-13')
  expect([model.lists.today, model.lists.week]).toEqual([[], []])
})

// The action is created once and its choices are read twice, so they must be computed on reading,
// not on creation.
test('the postpone menu computes its choices when it opens', () => {
  const { model, world } = open()
  world.now = at('19:00')
  const action = postponeAction(model, task(1, '2025-03-10', '18:00'))
  const keys = () => action.choices?.map(({ key }) => key)
  expect(keys()).toContain('tonight')
  world.now = at('20:30')
  expect(keys()).not.toContain('tonight')
})

// An `items` that isn't a list gives an empty result, and the entry 3 is skipped, but an item with
// an empty date is kept.
test('malformed responses and entries give no plan items', () => {
  expect([
    planTasksOf([]),
    planTasksOf({ items: { a: 1 } }),
    planTasksOf({ items: [3, raw(1, '')] }),
  ]).toMatchObject([[], [], [{ id: 1 }]])
})
