/*
 * Checks the order of plan items and the limit at which they become overdue.
 */
import { expect, test } from 'vitest'
import { isPlanOverdue, sortTasks } from './plan_order'

test('plan items are sorted by day, time, priority and id', () => {
  const item = (id: number, plan_date: string, planned_time: string | null, priority: string) => ({
    id,
    status: 'pending',
    plan_date,
    planned_time,
    priority,
  })
  // Items 4 and 5 differ only in their id. The priority `constructor` is also the name of a
  // property that plain objects inherit: it must rank as unknown, after `low`, which puts item 1
  // last.
  const sorted = sortTasks([
    item(1, '2026-03-02', null, 'constructor'),
    item(2, '2026-03-02', null, 'low'),
    item(5, '2026-03-02', null, 'high'),
    item(4, '2026-03-02', null, 'high'),
    item(3, '2026-03-02', '09:00', 'low'),
    item(6, '2026-03-01', null, 'low'),
  ])
  expect(sorted.map(({ id }) => id)).toEqual([6, 3, 4, 5, 2, 1])
})

test.each([
  ['pending', '2026-03-01', null, true],
  ['pending', '2026-03-02', '09:30', false],
  ['pending', '2026-03-02', '09:29', true],
  ['pending', '2026-03-02', null, false],
  ['pending', '2026-03-03', '08:00', false],
  ['completed', '2026-02-20', null, false],
])(
  'a %s plan item for %s (time: %s) is overdue at 09:30 on 2 March: %s',
  (status, plan_date, planned_time, late) => {
    // The 30 seconds show that whole minutes are compared: an item for 09:30 is not late until
    // 09:31. The offset keeps the result independent of the machine's time zone.
    const now = Date.parse('2026-03-02T09:30:30+08:00')
    expect(isPlanOverdue({ status, plan_date, planned_time }, now)).toBe(late)
  },
)
