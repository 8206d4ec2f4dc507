/*
 * Runs the supervisors' routes from request to reply, logged in as different sample persons. Each
 * test opens a service, reads the state through one route, changes it through another and reads it
 * again. The expected numbers come from the first reading, not from fixed counts, so the tests
 * survive most changes to the sample data.
 */
import { expect, test } from 'vitest'
import { openService } from '../../testing'
import type { ResponseBody } from '../../testing'

interface Board {
  focus: { key: string; items: { id: number; check_kind: string; check_ready?: boolean }[] }[]
  people: { direct_closed: number }[]
}

const open = () => {
  const { as } = openService()
  return { boss: as('boss'), hq: as('hq'), operator: as('operator'), admin: as('admin') }
}

test("accepting a batch skips tasks whose automatic check isn't complete", () => {
  const { boss, operator } = open()
  // Requests the board anew at each call, so the last expectation sees what the batch left over.
  const waiting = () =>
    boss<Board>('GET /api/plan/duban/board').focus.find(({ key }) => key === 'check')?.items ?? []
  const ids = waiting().map(({ id }) => id)
  const ready = waiting().filter(({ check_ready }) => check_ready)
  // Both kinds of check must be waiting, or the batch would be tested on one kind alone.
  expect(new Set(waiting().map(({ check_kind }) => check_kind))).toEqual(
    new Set(['submit', 'drop']),
  )
  expect(ready.length).toBeGreaterThan(0)

  // The refused attempt comes first: had it accepted anything, the counts of the next request
  // would differ.
  expect(operator('POST /api/plan/duban/accept-batch', { ids })).toBe(403)
  expect(boss('POST /api/plan/duban/accept-batch', { ids })).toEqual({
    accepted: ready.length,
    skipped: ids.length - ready.length,
    failed: 0,
  })
  expect(waiting()).toHaveLength(ids.length - ready.length)
})

test("a task can't be nudged twice within an hour", () => {
  const { hq } = open()
  const { items } = hq<{ items: { id: number }[] }>(
    'GET /api/plan/todo?scope=all&status=in_progress&limit=5',
  )
  // The ids are fixed by the earlier query, so the second call nudges the same tasks.
  const nudge = () =>
    hq<{ nudged: number; skipped: ResponseBody[] }>('POST /api/plan/duban/nudge', {
      ids: items.map(({ id }) => id),
    })
  const { nudged, skipped } = nudge()
  // The query is limited to 5 tasks, and each must be either nudged or skipped. At least one has
  // to be nudged, or the 0 of the second call would prove nothing.
  expect([nudged + skipped.length, nudged > 0]).toEqual([5, true])
  expect(nudge().nudged).toBe(0)
})

test("putting somebody in charge of a shop assigns the shop's unassigned tasks to them", () => {
  const { hq, admin } = open()
  const path = '/api/admin/shop-owners'
  const pool = () =>
    hq<{ total: number }>(
      'GET /api/plan/todo?scope=pool&status=open&company=SH03&shop_code=suyan_gift',
    ).total
  const items = [{ shop_code: 'suyan_gift', person_nos: ['SY2031', 'SY2032'], primary: null }]
  expect(admin(`GET ${path}?company=SH03`)).toBe(403)
  // Two persons without a primary one are invalid, even for a viewer who may save.
  expect(hq(`PUT ${path}?company=SH03`, { items })).toBe(422)

  const before = pool()
  const saved = hq<{ dispatch: { assigned: number; failed: number } }>(
    `PUT ${path}/with-dispatch?company=SH03`,
    { items: [{ ...items[0], primary: 'SY2031' }] },
  )
  expect(saved.dispatch.assigned).toBeGreaterThan(0)
  expect(pool()).toBe(before - saved.dispatch.assigned)
})
