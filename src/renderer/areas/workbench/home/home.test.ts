// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { useReloads } from '../../../base/model_kit/reloads'
import { store } from '../../../base/store'
import { createHome } from './home_model'

// The clock stands at 09:30 in Shanghai, between the planned times 09:00 and 10:00, so the first
// is overdue and the second is not.
beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-03-02T09:30:00+08:00') }))
afterEach(() => void vi.useRealTimers())

type Item = Readonly<Record<string, unknown>> | null
const of = (...items: Item[]) => okResponse({ items })

/** Creates the home page with these responses for today's plan and for the pages of the inbox. */
function open(today: ApiResult, pages: readonly ApiResult[] = [of()]) {
  // Records the argument of each inbox request; its length also tells which page is due.
  const cursors: unknown[] = []
  const service = { today, pages }
  const home = createHome({
    now: Date.now,
    plans: { today: () => Promise.resolve(service.today) },
    hub: {
      inbox(before) {
        cursors.push(before)
        // The cursor was pushed just before, so the first request sees length 1 and gets page 0. A
        // request beyond the given pages fails with 500, which tests use as a failing later page.
        return Promise.resolve(service.pages[cursors.length - 1] ?? errorResponse(500, '服务忙'))
      },
    },
  })
  return { ...home, service, cursors }
}

const planned = (id: number, planned_time: unknown, more: object = {}) => ({
  id,
  title: `事项 ${id}`,
  status: 'pending',
  plan_date: '2026-03-02',
  planned_time,
  ...more,
})

test('each item of the plan shows its time, and whether it is done or overdue', async () => {
  // The null entry is skipped, the order of the service is kept, a time that is no text counts as
  // all day, and a cancelled item counts as done.
  const { plan } = open(
    of(
      planned(3, '09:00:00'),
      null,
      planned(1, '10:00'),
      planned(2, null),
      planned(4, 930, { title: null, status: 'cancelled' }),
    ),
  )
  await plan.load()
  expect(plan.state.data?.map(({ id, time, state }) => [id, time, state])).toEqual([
    [3, '09:00', '已逾期'],
    [1, '10:00', '待办'],
    [2, '全天', '待办'],
    [4, '全天', '已完成'],
  ])
})

test("yesterday's plan is removed on a new day, even if today's plan fails to load", async () => {
  const { plan, service } = open(of(planned(1, '10:00')))
  // The scope owns the watchers of `useReloads`, and `stop` at the end removes them so that they
  // do not react in later tests.
  const screen = effectScope()
  screen.run(() => useReloads(plan, { newDay: true }))
  // Advancing by 0 ms lets pending promises and watchers finish without moving the clock.
  await vi.advanceTimersByTimeAsync(0)
  expect(plan.state.data).toHaveLength(1)

  service.today = errorResponse(0, '网络连接失败，请稍后重试')
  vi.setSystemTime(Date.parse('2026-03-03T08:00:00+08:00'))
  // A poll of the inbox is what makes `useReloads` notice the new day; changing the clock alone
  // triggers nothing.
  store.inboxPolls += 1
  await vi.advanceTimersByTimeAsync(0)
  expect(plan.state).toMatchObject({ data: null, text: '网络连接失败，请稍后重试' })

  service.today = of(planned(2, null, { plan_date: '2026-03-03' }))
  // The failed load did not use up the new day: the next poll tries again.
  store.inboxPolls += 1
  await vi.advanceTimersByTimeAsync(0)
  expect(plan.state.data).toMatchObject([{ id: 2, state: '待办' }])
  screen.stop()
})

/**
 * The minute follows from the id, so within a block of 60 ids a higher id is also later: 59 gives
 * 08:59.
 */
const reminder = (id: number, source: string, more: object = {}) => ({
  id,
  source,
  title: `提醒 ${id}`,
  created_at: `2026-03-01T08:${String(id % 60).padStart(2, '0')}:09+08:00`,
  read_at: null,
  ...more,
})
/**
 * Ids count down, newest first: `range(59, 12, …)` gives 59 to 48.
 */
const range = (from: number, count: number, source: string) =>
  Array.from({ length: count }, (_, at) => reminder(from - at, source))

test('reminders from daily runs and plans are found even if the first page has none of them', async () => {
  const { reminders, cursors } = open(of(), [
    of(...range(150, 50, 'system')),
    of(
      ...range(59, 12, 'plan'),
      null,
      reminder(40, 'fenxi', { created_at: '2026-03-02 07:10:00' }),
    ),
  ])
  await reminders.load()
  // The first page holds 150 down to 101, and its lowest id is the cursor for the next one.
  expect(cursors).toEqual([null, 101])
  // Sorting goes by time, not by id: 40 is from the following day and comes first. Of the 13
  // matches, the oldest three, 50 to 48, are cut off.
  expect(reminders.state.data?.map(({ id }) => id)).toEqual([
    40, 59, 58, 57, 56, 55, 54, 53, 52, 51,
  ])
  expect(reminders.state.data?.slice(0, 2)).toMatchObject([
    { source: '日跑推送', time: '03-02 07:10', isUnread: true },
    { source: '工作计划', time: '03-01 08:59' },
  ])
})

test('loading reminders stops once ten are found, or after ten pages', async () => {
  // The 4 and 6 matches make exactly ten, so no second request is sent although the page is full.
  const full = of(...range(99, 4, 'fenxi'), ...range(95, 6, 'plan'), ...range(89, 40, 'system'))
  const first = open(of(), [full])
  await first.reminders.load()
  expect(first.cursors).toHaveLength(1)
  expect(first.reminders.state.data).toHaveLength(10)

  // Eleven full pages without a match: the search gives up after ten, and the result is an empty
  // list, not a failure.
  const pages = Array.from({ length: 11 }, (_, at) => of(...range(900 - at * 50, 50, 'system')))
  const second = open(of(), pages)
  await second.reminders.load()
  expect(second.cursors).toHaveLength(10)
  expect(second.reminders.state).toMatchObject({ kind: 'ready', data: [] })
})

test.each([
  ['a later page that failed', [of(...range(99, 50, 'system'))], '服务忙'],
  ['a response without a list', [okResponse({})], '返回的数据不完整'],
])('no reminders are shown after %s', async (_, pages, text) => {
  // The malformed plan has no effect here, because only the reminders are loaded.
  const { reminders } = open(okResponse({ items: 7 }), pages)
  await reminders.load()
  expect(reminders.state).toMatchObject({ data: null, text })
})
