import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, expect, test } from 'vitest'
import { runDesktopLogin } from '../../src/host/login/browser_login'
import { serve } from './server'
import { createService } from './service'

let server: ReturnType<typeof serve> | null = null

async function start() {
  const started = serve(createService({ reminders: 50 }))
  server = started
  await new Promise<void>((resolve) => started.listen(0, '127.0.0.1', resolve))
  return `http://127.0.0.1:${String((started.address() as AddressInfo).port)}`
}

afterEach(() => {
  server?.closeAllConnections()
  server?.close()
})

/** Logs in as a sample person, as a user does on the login page. */
async function choose(person: string, address: string) {
  const page = await (await fetch(address)).text()
  const fields = [...page.matchAll(/name="(\w+)" value="([^"]*)">/g)].map(
    ([, name = '', value = '']) => [name, value.replaceAll('&#38;', '&')],
  )
  await fetch(new URL('/sso/login', address), {
    method: 'POST',
    body: new URLSearchParams([...fields, ['person', person]]),
  })
}

test('the client logs in through the login page, and requests need a client version', async () => {
  const baseUrl = await start()
  const login = await runDesktopLogin(
    {
      baseUrl,
      loginTimeoutMs: 5000,
      httpTimeoutMs: 5000,
      clientVersion: '1.0.0',
      fetch,
      openExternal: (address) => choose('operator', address),
      now: Date.now,
    },
    new AbortController().signal,
  )
  if (!login.ok) throw new Error(login.reason)
  const me = (client: string) =>
    fetch(`${baseUrl}/api/auth/me`, {
      headers: { Authorization: `Bearer ${login.token.access_token}`, 'X-Client-Version': client },
    })
  expect(await (await me('1.0.0')).json()).toMatchObject({ name: '程小溪' })
  expect((await me('')).status).toBe(400)
})

test('faults affect only the paths that they name, and only as often as requested', async () => {
  const baseUrl = await start()
  const send = (method: string, path: string, body?: unknown, signal?: AbortSignal) =>
    fetch(baseUrl + path, {
      method,
      redirect: 'manual',
      signal: signal ?? null,
      headers: { 'Content-Type': 'application/json' },
      ...(body === undefined ? {} : { body: JSON.stringify(body) }),
    })
  const strike = async (fault: object, signal?: AbortSignal) => {
    await send('DELETE', '/dev/faults')
    await send('POST', '/dev/faults', { path: '/api/home/*', ...fault })
    return send('GET', '/api/home/today', undefined, signal)
  }

  const refused = await strike({ status: 503, body: { detail: '维护中' }, times: 1 })
  expect([refused.status, await refused.json()]).toEqual([503, { detail: '维护中' }])
  expect((await send('GET', '/api/home/today')).status).toBe(401)
  expect((await strike({ redirect: 'http://elsewhere.example/' })).status).toBe(302)
  await expect((await strike({ rubbish: true })).json()).rejects.toThrow()
  await expect((await strike({ cut: true })).text()).rejects.toThrow()
  await expect(strike({ silent: true }, AbortSignal.timeout(400))).rejects.toThrow()
  expect((await send('GET', '/api/hub/inbox')).status).toBe(401)

  const held = strike({ held: true, status: 503 })
  expect(await Promise.race([held, wait(200)])).toBeUndefined()
  await send('DELETE', '/dev/faults')
  expect((await held).status).toBe(503)
})
