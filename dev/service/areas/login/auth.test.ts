import { expect, test } from 'vitest'
import { PEOPLE } from '../../data/people'
import { challengeOf, createLogins } from '../../logins'
import type { Reply } from '../../router'
import { openService } from '../../testing'

const VERIFIER = 'a-verifier-that-is-long-enough-0123456789-abcdef'
const REQUEST = {
  desktop_redirect: 'http://127.0.0.1:51234/cb',
  desktop_state: 'state',
  desktop_challenge: challengeOf(VERIFIER),
}

test('a login code works once, only for a short time, and only with its verifier', () => {
  const { ask, later } = openService()

  function codeFor(person: string) {
    const response = ask<Reply>('POST /sso/login', { ...REQUEST, person })
    const target = new URL(response.headers.Location ?? '')
    expect(target.searchParams.get('state')).toBe('state')
    return target.searchParams.get('code')
  }
  const exchange = (code: string | null, verifier = VERIFIER) =>
    ask('POST /api/auth/token', { code, code_verifier: verifier })

  const code = codeFor('boss')
  expect(exchange(code)).toMatchObject({ token_type: 'Bearer' })
  expect(exchange(code)).toBe(400)

  const tried = codeFor('boss')
  expect(exchange(tried, `${VERIFIER}x`)).toBe(400)
  expect(exchange(tried)).toBe(400)

  const late = codeFor('boss')
  later(10 * 60_000)
  expect(exchange(late)).toBe(400)
})

test('a login survives a restart of the service, but not a logout', () => {
  const [person] = PEOPLE
  if (!person) throw new Error('there are no sample persons')
  const { token } = createLogins(Date.now).begin(person, '')
  const restarted = createLogins(Date.now)
  const session = restarted.find(token)
  expect(session?.person).toBe(person)
  if (session) restarted.end(session)
  expect(restarted.find(token)).toBeNull()
  expect(restarted.find('nonsense')).toBeNull()
})

test('the login page refuses redirects to anything but the loopback address', () => {
  const { ask } = openService()
  const statusFor = (redirect: string) =>
    ask<Reply>(
      `GET /sso/login?${String(new URLSearchParams({ ...REQUEST, desktop_redirect: redirect }))}`,
    ).status
  expect(statusFor('http://127.0.0.1:51234/cb')).toBe(200)
  expect(statusFor('http://elsewhere.example/cb')).toBe(400)
  expect(statusFor('http://127.0.0.1:51234@elsewhere.example/cb')).toBe(400)
})

test('an administrator who views the client as a boss can read, but not write', () => {
  const service = openService()
  const admin = service.as('admin')
  expect(admin('POST /api/auth/view-as', { company_id: 'SH01', role: 'hq' })).toBe(422)
  admin('POST /api/auth/view-as', { company_id: 'SH01', role: 'boss' })
  expect(admin('GET /api/auth/me')).toMatchObject({
    company_name: '橙溪',
    read_only: true,
    view_role: 'branch_boss',
  })
  expect(admin('PUT /api/qq/my-bot', { app_id: '1' })).toBe(403)
  admin('POST /api/auth/view-as/stop')
  expect(admin('GET /api/auth/me')).toMatchObject({ read_only: false, view_role: null })
  expect(
    service.as('boss')('POST /api/auth/view-as', { company_id: 'SH01', role: 'operator' }),
  ).toBe(403)
})

test('expired and logged-out sessions get a 401', () => {
  const service = openService()
  const [boss, operator] = [service.as('boss'), service.as('operator')]
  service.ask('POST /dev/expire', { person: 'boss' })
  expect(boss('GET /api/auth/me')).toBe(401)
  operator('POST /api/auth/logout')
  expect(operator('GET /api/auth/me')).toBe(401)
})
