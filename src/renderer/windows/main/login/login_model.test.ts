/*
 * Runs four logins in a row on one model, to show that each outcome replaces the error of the one
 * before.
 */
import { expect, test } from 'vitest'
import { LOGIN_REASONS } from '../../../../shared/login_reasons'
import { createLogin } from './login_model'

test('a failed login shows its reason, and a cancelled login shows no error', async () => {
  const reasons = [LOGIN_REASONS.noBrowser, LOGIN_REASONS.cancelled, '系统加密不可用', null]
  let loginCount = 0
  const { state, logIn } = createLogin({
    login() {
      // The final null stands for success, as does a call after the list has run out.
      const reason = reasons.shift() ?? null
      return Promise.resolve({ ok: reason === null, reason })
    },
    onLoggedIn: () => (loginCount += 1),
  })
  const seen: unknown[] = []
  // The array is filled from left to right, so the error is read after the login has settled.
  for (let attempt = 0; attempt < 4; attempt += 1) seen.push([await logIn(), state.error])

  expect(seen).toEqual([
    [false, '没有登录成功：打不开系统浏览器'],
    [false, null],
    [false, '没有登录成功：系统加密不可用'],
    [true, null],
  ])
  expect(loginCount).toBe(1)
})
