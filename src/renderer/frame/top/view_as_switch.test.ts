import { expect, test } from 'vitest'
import { createViewAsSwitch } from './view_as_switch'

const COMPANY = { company_id: 'SH03', company_name: '素岩', roles: [] }

function create(responses: { ok: boolean; data?: unknown; error?: string }[]) {
  const requests: unknown[] = []
  const calls: string[] = []
  const respond = (...request: unknown[]) => {
    requests.push(request)
    const next = { status: 0, data: null, error: null, noAudioReason: null, ...responses.shift() }
    return Promise.resolve(next as never)
  }
  const model = createViewAsSwitch({
    views: { options: respond, begin: respond, stop: respond },
    reload: () => calls.push('reload'),
    showError: (text) => calls.push(text),
  })
  return { ...model, requests, calls }
}

test('opening the view-as dialog requests the available roles, unless they have already loaded', async () => {
  const { state, open, close, requests } = create([
    { ok: false, error: '没有权限' },
    { ok: true, data: { items: [COMPANY] } },
  ])
  await open()
  expect(state).toMatchObject({ open: true, error: '没有权限', options: [] })
  close()
  await open()
  close()
  await open()
  expect(state).toMatchObject({ open: true, error: '', options: [COMPANY] })
  expect(requests).toHaveLength(2)
})

test('the window reloads after a switch to another role, and a failed switch is reported', async () => {
  const { state, viewAs, stop, requests, calls } = create([
    { ok: false },
    { ok: true },
    { ok: false, error: '服务忙' },
  ])
  await viewAs('SH03', 'operator')
  expect([state.error, state.busy, calls]).toEqual(['切换失败', false, []])

  await viewAs('SH03', 'operator')
  await stop()
  expect(calls).toEqual(['reload', '服务忙'])
  expect(requests[1]).toEqual(['SH03', 'operator'])
})
