import { expect, test } from 'vitest'
import { createViewAsSwitch } from './view_as_switch'

const COMPANY = { company_id: 'SH03', company_name: '素岩', roles: [] }

function create(answers: { ok: boolean; data?: unknown; error?: string }[]) {
  const asked: unknown[] = []
  const happened: string[] = []
  const answer = (...request: unknown[]) => {
    asked.push(request)
    const next = { status: 0, data: null, error: null, noAudioReason: null, ...answers.shift() }
    return Promise.resolve(next as never)
  }
  const model = createViewAsSwitch({
    views: { options: answer, begin: answer, stop: answer },
    reload: () => happened.push('reload'),
    complain: (text) => happened.push(text),
  })
  return { ...model, asked, happened }
}

test('the available views are requested again after a failure, but only until they have loaded', async () => {
  const { state, open, close, asked } = create([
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
  expect(asked).toHaveLength(2)
})

test('the window reloads after a change of view, and a failed change is reported', async () => {
  const { state, viewAs, stop, asked, happened } = create([
    { ok: false },
    { ok: true },
    { ok: false, error: '服务忙' },
  ])
  await viewAs('SH03', 'operator')
  expect([state.error, state.busy, happened]).toEqual(['切换失败', false, []])

  await viewAs('SH03', 'operator')
  await stop()
  expect(happened).toEqual(['reload', '服务忙'])
  expect(asked[1]).toEqual(['SH03', 'operator'])
})
