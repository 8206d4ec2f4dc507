import { expect, test } from 'vitest'
import { challengeOf } from './logins'
import type { Reply } from './router'
import { Refusal } from './router'
import { createService } from './service'

const VERIFIER = 'a-verifier-that-is-long-enough-0123456789-abcdef'

function open() {
  let now = Date.parse('2026-03-02T09:30:00+08:00')
  const service = createService({ now: () => now })

  const ask = (row: string, body: Record<string, unknown> = {}, token = '') => {
    const [method = '', address = ''] = row.split(' ')
    const url = new URL(address, 'http://127.0.0.1:8014')
    try {
      const answer = service.answer({
        method,
        path: url.pathname,
        query: url.searchParams,
        origin: url.origin,
        client: '1.0.0',
        body,
        token,
      })
      return answer as Record<string, unknown>
    } catch (error) {
      if (error instanceof Refusal) return error.status
      throw error
    }
  }

  function codeFor(person: string) {
    const answer: unknown = ask('POST /sso/login', {
      desktop_redirect: 'http://127.0.0.1:51234/cb',
      desktop_state: 'state',
      desktop_challenge: challengeOf(VERIFIER),
      person,
    })
    const target = new URL((answer as Reply).headers.Location ?? '')
    expect(target.searchParams.get('state')).toBe('state')
    return target.searchParams.get('code') ?? ''
  }

  const login = (person: string) =>
    (ask('POST /dev/login', { person }) as { access_token: string }).access_token

  return { ask, codeFor, login, later: (ms: number) => void (now += ms) }
}

test('a login code works once, soon, and only with its verifier', () => {
  const { ask, codeFor, later } = open()
  const exchange = (code: string, verifier = VERIFIER) =>
    ask('POST /api/auth/token', { code, code_verifier: verifier })

  const code = codeFor('boss')
  const token = (exchange(code) as { access_token: string }).access_token
  expect(ask('GET /api/auth/me', {}, token)).toMatchObject({ name: '顾明岩', company_id: 'SH03' })
  expect(exchange(code)).toBe(400)

  const tried = codeFor('boss')
  expect(exchange(tried, `${VERIFIER}x`)).toBe(400)
  expect(exchange(tried)).toBe(400)

  const late = codeFor('boss')
  later(10 * 60_000)
  expect(exchange(late)).toBe(400)
})

test('a login goes back to the loopback address only', () => {
  const { ask } = open()
  const address = (redirect: string) =>
    `GET /sso/login?desktop_redirect=${redirect}&desktop_state=s&desktop_challenge=${challengeOf(VERIFIER)}`
  const status = (redirect: string) => (ask(address(redirect)) as unknown as Reply).status
  expect(status('http://127.0.0.1:51234/cb')).toBe(200)
  expect(status('http://elsewhere.example/cb')).toBe(400)
  expect(status('http://127.0.0.1:51234@elsewhere.example/cb')).toBe(400)
})

test('an administrator views as others, reads their data and changes nothing', () => {
  const { ask, login } = open()
  const token = login('admin')
  expect(ask('POST /api/auth/view-as', { company_id: 'SH01', role: 'hq' }, token)).toBe(422)
  ask('POST /api/auth/view-as', { company_id: 'SH01', role: 'branch_boss' }, token)
  expect(ask('GET /api/auth/me', {}, token)).toMatchObject({
    company_name: '橙溪',
    read_only: true,
    view_role: 'branch_boss',
  })
  expect(ask('PUT /api/qq/my-bot', { app_id: '1' }, token)).toBe(403)
  ask('POST /api/auth/view-as/stop', {}, token)
  expect(ask('GET /api/auth/me', {}, token)).toMatchObject({ read_only: false, view_role: null })
  expect(ask('POST /api/auth/view-as', {}, login('boss'))).toBe(403)
})

test('ended logins are refused', () => {
  const { ask, login } = open()
  const [boss, operator] = [login('boss'), login('operator')]
  ask('POST /dev/expire', { person: 'boss' })
  expect(ask('GET /api/auth/me', {}, boss)).toBe(401)
  ask('POST /api/auth/logout', {}, operator)
  expect(ask('GET /api/auth/me', {}, operator)).toBe(401)
})
