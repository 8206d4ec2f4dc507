/*
 * Checks which requests `planApi` passes to the global `mv.api`. A stub records them in `sent`
 * instead of sending them, and both are set up afresh before each test, so that no request carries
 * over.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { planApi } from './plan_api'

const sent: unknown[] = []

beforeEach(() => {
  sent.length = 0
  vi.stubGlobal('mv', { api: (request: unknown) => sent.push(request) })
})
afterEach(() => vi.unstubAllGlobals())

test('planApi escapes ids, so that each stays one segment of the path', async () => {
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
