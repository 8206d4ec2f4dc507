/*
 * Checks which requests `dubanApi` hands to the global `mv.api`, which is replaced by a stub that
 * records them in `sent`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dubanApi } from './duban_api'

const sent: unknown[] = []

beforeEach(() => {
  sent.length = 0
  vi.stubGlobal('mv', { api: (request: unknown) => sent.push(request) })
})
afterEach(() => vi.unstubAllGlobals())

test('dubanApi leaves empty parameters out of the query', async () => {
  await dubanApi.board(null)
  await dubanApi.board('SH01', 'manual_only')
  await dubanApi.scorecard(null, '2026-03-01', '2026-03-07')
  // The strict comparison also fails on a `params` key that is present but undefined, so the first
  // request must not have the key at all.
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
