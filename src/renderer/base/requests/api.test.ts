/*
 * Checks what `api` hands to the bridge and how it turns bridge failures and empty responses into
 * results. Each test replaces the global `mv` with a stub, so `send` runs in full, including the
 * copying by `plain`.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { api } from './api'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('requests are sent as plain data, without reactive objects and undefined fields', async () => {
  const sent: unknown[] = []
  const response = { ok: true, status: 204, data: null }
  vi.stubGlobal('mv', {
    // `structuredClone` throws on a reactive proxy, so an object that `plain` missed would fail
    // here. `push` returns the new length, which is at least 1, so the expression yields
    // `response`.
    api: (request: unknown) => sent.push(structuredClone(request)) && response,
  })

  const form = reactive({
    title: '盘点',
    tags: ['急'],
    range: { from: '2026-03-01' },
    note: undefined,
  })
  await api.post(
    '/api/plan/tasks',
    { form, bytes: new Uint8Array([7]) },
    reactive({ company: 'HQ' }),
  )
  await api.patch('/api/plan/goals/1', { progress: 5 })
  await api.del('/api/plan/goals/1')
  await api.bytes('/api/plan/theme-lists/1/export')

  // The strict comparison also tells a missing field from an undefined one: `note` must be gone,
  // and so must `body` and `params` where the caller gave none.
  expect(sent).toStrictEqual([
    {
      method: 'POST',
      path: '/api/plan/tasks',
      body: {
        form: { title: '盘点', tags: ['急'], range: { from: '2026-03-01' } },
        bytes: new Uint8Array([7]),
      },
      params: { company: 'HQ' },
    },
    { method: 'PATCH', path: '/api/plan/goals/1', body: { progress: 5 } },
    { method: 'DELETE', path: '/api/plan/goals/1' },
    { method: 'GET', path: '/api/plan/theme-lists/1/export', as: 'bytes' },
  ])
})

test('a request that the bridge rejects fails with 502, and a write counts as unanswered', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.stubGlobal('mv', { api: () => Promise.reject(new Error('nested too deeply')) })
  const failed = { ok: false, status: 502, data: null, error: null, noAudioReason: null }
  // Only the PUT is marked `unanswered`, because it may have been carried out before the bridge
  // failed; a GET changes nothing and can simply be repeated.
  expect([await api.get('/api/plan/goals'), await api.put('/api/plan/goals/1')]).toStrictEqual([
    failed,
    { ...failed, unanswered: true },
  ])
})

test('a GET with an empty response fails as unreadable, unless its status is 204', async () => {
  let response = { ok: true, status: 200, data: null as string | null }
  vi.stubGlobal('mv', { api: () => Promise.resolve(response) })
  expect(await api.get('/api/plan/tasks')).toMatchObject({ ok: false, unreadable: true })
  // A write without a response body has still been carried out.
  expect(await api.post('/api/plan/tasks')).toEqual(response)
  // The stub reads `response` at each call, so reassigning it changes the next answer. An empty
  // string counts as no body, just like null.
  response = { ...response, data: '' }
  expect(await api.get('/api/plan/tasks')).toMatchObject({ ok: false, unreadable: true })
  response = { ...response, status: 204 }
  expect(await api.get('/api/plan/tasks')).toEqual(response)
})
