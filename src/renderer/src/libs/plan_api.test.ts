/*
 * Checks the requests that `planApi` and `dubanApi` hand to the bridge. The stub records each one
 * in `sent`, and the tests compare the records.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dubanApi } from './duban_api'
import { planApi } from './plan_api'

const sent: unknown[] = []

beforeEach(() => {
  sent.length = 0
  vi.stubGlobal('mv', { api: (request: unknown) => sent.push(request) })
})
afterEach(() => vi.unstubAllGlobals())

test('what a caller hands over stays one segment of the path', async () => {
  // Unencoded, this id would make the path lead to `/api/plan/tasks/admin/status`.
  await planApi.setTaskStatus('7/../admin', 'completed')
  await planApi.saveMorning('2026-03-02', { plan_text: '盘点' })
  expect(sent).toEqual([
    {
      method: 'POST',
      path: '/api/plan/tasks/7%2F..%2Fadmin/status',
      body: { status: 'completed' },
    },
    { method: 'PUT', path: '/api/plan/daily/2026-03-02/morning', body: { plan_text: '盘点' } },
  ])
})

test('a query holds only what is given', async () => {
  await dubanApi.board(null)
  await dubanApi.board('SH01', 'manual_only')
  await dubanApi.scorecard(null, '2026-03-01', '2026-03-07')
  // Unlike `toEqual`, `toStrictEqual` also fails if `params` is present but undefined, or holds an
  // undefined `company`.
  expect(sent).toStrictEqual([
    { method: 'GET', path: '/api/plan/duban/board' },
    {
      method: 'GET',
      path: '/api/plan/duban/board',
      params: { company: 'SH01', source: 'manual_only' },
    },
    {
      method: 'GET',
      path: '/api/plan/duban/scorecard',
      params: { from: '2026-03-01', to: '2026-03-07' },
    },
  ])
})
