/*
 * Tests a session end to end: real HTTP requests go to a local test service, and the token file
 * lives in a temporary folder, while the browser and the encryption are simulated. `beforeEach`
 * sets up a fresh service, folder and table of routes, and a test replaces single routes to
 * provoke refusals, failures or silence. `start` then builds a session and records the states,
 * warnings and expiries it emits. Tests about overlapping requests hold responses back in a
 * `responders` array and release them in a chosen order, polling first until the service has
 * received the requests.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import type { RequestListener } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AuthState } from '../../shared/records'
import { loadAppConfig } from '../config/config'
import type { AppConfig } from '../config/config'
import { replying, startTestService } from '../service/test_service'
import type { TestService } from '../service/test_service'
import { challengeOf } from './browser_login'
import { createSession } from './session'
import type { SessionDeps } from './session'
import { createSecureTokenStore } from './token_file'
import type { DataProtection, Token, TokenStore } from './token_store'

/**
 * A recognisable text, so that tests can search the token file, the emitted states and the
 * warnings for a leaked token.
 */
const SECRET = 'the-secret-token'
const inOneHour = () => new Date(Date.now() + 3_600_000).toISOString()
const tokenResponse = () => ({
  token_type: 'Bearer',
  access_token: SECRET,
  expires_at: inOneHour(),
})
/**
 * The last two roles are malformed on purpose: `null` and `'hq'` aren't objects with a `role`
 * text, so a loaded record keeps only `{ role: 'operator' }`.
 */
const ME = { person_no: '7', name: '李梅', roles: [{ role: 'operator' }, null, 'hq'] }

/**
 * XOR with a fixed byte undoes itself, so one function both encrypts and decrypts. It still hides
 * the text: 's' is 0x73, and 0x73 ^ 0x5a gives 0x29.
 */
const scramble = (bytes: Uint8Array) => bytes.map((byte) => byte ^ 0x5a)
const protection: DataProtection = {
  available: () => Promise.resolve(true),
  // Any name outside the store's list of insecure keystores will do; with a listed one, nothing
  // would be saved.
  keystore: () => 'kwallet6',
  encrypt: (text) => Promise.resolve(scramble(Buffer.from(text))),
  decrypt: (bytes) => Promise.resolve(Buffer.from(scramble(bytes)).toString()),
}

let service: TestService
let folder: string
/** The service's responses by path; other paths get a 404. */
let routes: Record<string, RequestListener>

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'session-'))
  service = await startTestService()
  routes = {
    '/api/auth/token': replying(200, tokenResponse()),
    '/api/auth/me': replying(200, ME),
    '/api/auth/visibility': replying(200, { can_draw: true }),
    '/api/auth/logout': replying(200, {}),
  }
  // The route is looked up when a request arrives, so a test can change `routes` while its session
  // is running.
  service.respondWith((request, response) =>
    (routes[request.url ?? ''] ?? replying(404))(request, response),
  )
})
afterEach(() => {
  service.stop()
  rmSync(folder, { recursive: true })
})

/** Simulates a browser in which the login succeeds at once. `change` edits the callback URL. */
const browserLogin =
  (change: (callback: URL) => void = () => undefined): SessionDeps['openExternal'] =>
  async (address) => {
    const { searchParams: query } = new URL(address)
    const callback = new URL(query.get('desktop_redirect') ?? '')
    callback.searchParams.set('state', query.get('desktop_state') ?? '')
    callback.searchParams.set('code', 'a-code')
    // Kept so that a test can compare it with the verifier that the session later sends to the
    // service.
    challenge = query.get('desktop_challenge')
    // Runs after the valid state and code are set, so a test can spoil one of them and leave the
    // other intact.
    change(callback)
    const page = await fetch(callback)
    pages.push(`${page.status} ${await page.text()}`)
  }
/**
 * `start` empties `pages` but not `challenge`, which holds the value of the latest simulated
 * login.
 */
let pages: string[] = []
let challenge: string | null = null

interface Start {
  readonly token?: Token
  readonly openExternal?: SessionDeps['openExternal']
  readonly config?: Partial<AppConfig>
  readonly store?: TokenStore
}

/**
 * A second call within a test acts like a restart of the client: it gets a new session, but the
 * same service and folder. The `token` is only handed to the session, not written to the folder.
 */
function start({
  token,
  openExternal = browserLogin(),
  config = {},
  store = createSecureTokenStore(folder, protection),
}: Start = {}) {
  pages = []
  const states: AuthState[] = []
  const onExpired = vi.fn()
  const warn = vi.fn()
  const session = createSession(
    { ...loadAppConfig(false), api_base_url: service.url, ...config },
    store,
    { token: token ?? null, fetch, openExternal, now: Date.now, clientVersion: '1.2.3', warn },
  )
  // Subscribed after the session is created, so `states` holds announced changes only, not the
  // initial state.
  session.onChange((state) => states.push(state))
  session.onExpired(onExpired)
  return { session, store, states, onExpired, warn }
}

const storedToken = (): Token => ({ access_token: 'older', expires_at: inOneHour() })

test('a login uses PKCE, is stored encrypted and lasts until the logout', async () => {
  const { session, states, store, warn } = start()
  expect(await session.login()).toEqual({ ok: true, reason: null })

  // The token exchange is the first request that the service receives, since the browser's
  // callback goes to the address in `desktop_redirect` instead.
  const exchanged = JSON.parse(service.requests[0]?.body ?? '') as Record<string, string>
  expect(exchanged.code).toBe('a-code')
  expect(challengeOf(exchanged.code_verifier ?? '')).toBe(challenge)
  expect(service.requests[0]?.headers).not.toHaveProperty('authorization')
  expect(pages).toEqual(['200 岚禾百货·OA 已收到登录信息，请关闭这个页面，回到 OA。'])

  // `login` announces that it is busy before it contacts the browser, so this state comes first.
  expect(states[0]).toEqual({ loggedIn: false, me: null, loginBusy: true })
  expect(states.at(-1)).toMatchObject({ loggedIn: true, loginBusy: false })
  expect(session.state().me).toEqual({ ...ME, roles: [{ role: 'operator' }] })
  expect(session.canDraw()).toBe(true)

  const [file = ''] = readdirSync(folder)
  expect(file).toBe('molvan_token.bin')
  // Windows has no file modes.
  if (process.platform !== 'win32') expect(statSync(join(folder, file)).mode & 0o777).toBe(0o600)
  expect(readFileSync(join(folder, file)).includes(SECRET)).toBe(false)
  // The token must not leave the session through its states or warnings.
  expect(JSON.stringify([states, warn.mock.calls, session.state()])).not.toContain(SECRET)

  const stored = await store.load()
  expect(stored?.access_token).toBe(SECRET)
  // The new session counts as logged in from the stored token alone; `me` stays null because
  // nothing has requested the record yet.
  const next = start({ token: stored ?? undefined })
  expect(next.session.state()).toEqual({ loggedIn: true, me: null, loginBusy: false })
  expect(next.session.expiresAtMs()).toBeGreaterThan(Date.now())

  await next.session.logout()
  expect(next.session.expiresAtMs()).toBeNull()
  expect(next.states).toEqual([{ loggedIn: false, me: null, loginBusy: false }])
  expect(next.onExpired).not.toHaveBeenCalled()
  expect(readdirSync(folder)).toEqual([])
})

const RETRY = '请重新点一次登录'
/**
 * The refusal carries the secret in its detail, while the expected reason is the fixed retry text,
 * so the service's words must not reach the person.
 */
const refusing = { '/api/auth/token': replying(400, { detail: SECRET }) }
const respondingWith = (more: object) => ({
  '/api/auth/token': replying(200, { ...tokenResponse(), ...more }),
})

// A row holds the case, the expected reason, the routes to replace and, if needed, another
// browser. Where the browser is left out, `undefined` makes `start` use its default, in which the
// login succeeds. In the case with the 401 for `/api/auth/me`, the token has already been saved;
// the refusal drops it while `login` loads the record, and `login` then finds no token and returns
// the retry reason.
test.each<[string, string, Partial<typeof routes>, SessionDeps['openExternal']?]>([
  ['no browser opens', '打不开系统浏览器', {}, () => Promise.reject(new Error('none'))],
  [
    'the callback has the wrong state',
    RETRY,
    {},
    browserLogin((url) => url.searchParams.set('state', 'x')),
  ],
  ['the callback has no code', RETRY, {}, browserLogin((url) => url.searchParams.set('code', ''))],
  ['the service refuses the code', RETRY, refusing],
  ['the token has the wrong type', RETRY, respondingWith({ token_type: 'bearer' })],
  ['the token has expired', RETRY, respondingWith({ expires_at: '2020-01-01T00:00:00Z' })],
  ['the service refuses the new token', RETRY, { '/api/auth/me': replying(401) }],
  [
    'the connection drops',
    '系统暂时连不上，请检查网络后再点一次登录',
    { '/api/auth/token': (_, response) => response.destroy() },
  ],
])('a login fails and leaves no stored token when %s', async (_, reason, changed, openExternal) => {
  Object.assign(routes, changed)
  const { session, states } = start({ openExternal })
  expect(await session.login()).toEqual({ ok: false, reason })
  expect(states.at(-1)).toMatchObject({ loggedIn: false, me: null, loginBusy: false })
  // Polled because a 401 starts the deletion without waiting for it, so `login` can return while
  // the file still exists.
  await expect.poll(() => readdirSync(folder)).toEqual([])
})

test('while a login is pending, a second one is refused and the first can be cancelled', async () => {
  // This browser only notes the callback address and doesn't visit it, which keeps the first login
  // pending.
  let callback = ''
  const waiting = start({
    async openExternal(address) {
      callback = new URL(address).searchParams.get('desktop_redirect') ?? ''
    },
  })
  const first = waiting.session.login()
  expect((await waiting.session.login()).reason).toMatch('上一次登录还没结束')
  await expect.poll(() => callback).not.toBe('')
  // Requests with another path or method get a 404 and must leave the login pending, as the
  // cancellation below still has to end it.
  expect((await fetch(`${callback}x?state=1`)).status).toBe(404)
  expect((await fetch(callback, { method: 'POST' })).status).toBe(404)
  waiting.session.cancelLogin()
  expect(await first).toEqual({ ok: false, reason: '已取消登录' })
  // The callback server has to be closed after the cancellation, so the connection itself fails.
  await expect(fetch(`${callback}?state=1`)).rejects.toThrow()
})

test("a login times out when the browser or the service doesn't respond", async () => {
  // The browser opens but doesn't call back, so the wait ends after 0.05 * 1000 = 50 ms.
  const noCallback = start({
    openExternal: () => Promise.resolve(),
    config: { login_timeout_seconds: 0.05 },
  })
  expect((await noCallback.session.login()).reason).toBe('等待超时，请重新点一次登录')

  // Here the callback succeeds, but the listener doesn't reply to the token exchange, so the HTTP
  // timeout of 200 ms applies instead.
  routes['/api/auth/token'] = () => undefined
  const noToken = start({ config: { http_timeout_seconds: 0.2 } })
  expect((await noToken.session.login()).reason).toMatch('系统暂时连不上')
})

test("a login fails if its token can't be saved, and the cause is logged", async () => {
  // The folder `none` doesn't exist, so writing fails with ENOENT. The store wraps that error as
  // the `cause` of its message for the person; the session returns the message and logs the cause.
  const { session, warn } = start({
    store: createSecureTokenStore(join(folder, 'none'), protection),
  })
  expect(await session.login()).toEqual({
    ok: false,
    reason: '登录信息没能存到这台电脑上，请再点一次登录；还不行请找管理员',
  })
  // The session takes over a token only after saving it, so a failed save leaves it logged out.
  expect(session.state().loggedIn).toBe(false)
  expect(warn).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/^登录信息没存上：ENOENT/))
})

test('a login fails if the system has no secure encryption for the token', async () => {
  // Encryption is reported as available, yet the keystore's name alone makes the store refuse.
  const open = { ...protection, keystore: () => 'basic_text' }
  const { session } = start({ store: createSecureTokenStore(folder, open) })
  expect((await session.login()).reason).toBe('系统加密不可用，登录信息不保存（不存明文）')
  expect(session.state().loggedIn).toBe(false)
})

const INBOX = { method: 'GET', path: '/api/hub/inbox' } as const

test('a login that the service refuses is dropped and reported once as expired', async () => {
  routes['/api/hub/inbox'] = replying(401)
  const { session, states, onExpired } = start({ token: storedToken() })
  await session.refreshMe()
  await session.refreshCanDraw()
  // Both requests start with the same login. The first 401 drops the token, so the second no
  // longer matches the current one and is ignored.
  await Promise.all([session.api.request(INBOX), session.api.request(INBOX)])
  // The first state is skipped: it comes from `refreshMe`. `refreshCanDraw` announces nothing.
  expect(states.slice(1)).toEqual([{ loggedIn: false, me: null, loginBusy: false, expired: true }])
  expect(onExpired).toHaveBeenCalledOnce()
  expect(session.canDraw()).toBe(false)
})

test("a late 401 for an older login doesn't end the new one", async () => {
  const responders: (() => void)[] = []
  const slow: RequestListener = (request, response) =>
    responders.push(() => replying(401)(request, response))
  routes['/api/hub/inbox'] = slow
  const { session, onExpired } = start({ token: storedToken() })
  const pendingRequest = session.api.request(INBOX)
  // The old login's request must have reached the service before the new login replaces the token.
  await expect.poll(() => responders.length).toBe(1)
  await session.login()
  // The 401 now refuses `older` while the session holds the new token, so the two differ and
  // nothing is dropped.
  responders[0]?.()
  expect((await pendingRequest).status).toBe(401)
  expect(session.state()).toMatchObject({ loggedIn: true, me: { person_no: '7' } })
  expect(onExpired).not.toHaveBeenCalled()
})

test.each<[string, RequestListener]>([
  ['no longer knows the login', replying(401)],
  ['does not respond', () => undefined],
])("a logout isn't reported as an expired login when the service %s", async (_, listener) => {
  routes['/api/auth/logout'] = listener
  const { session, states, onExpired } = start({ token: storedToken() })
  await session.logout()
  // Does nothing, as the token is already gone; hence the single request expected below.
  await session.logout()
  // `logout` doesn't wait for the service's response, so the request may arrive after it returns.
  await expect.poll(() => service.requests.length).toBeGreaterThan(0)
  expect(service.requests).toMatchObject([
    { url: '/api/auth/logout', headers: { authorization: 'Bearer older' } },
  ])
  // The token is cleared before a 401 can arrive, so that 401 matches no current login and
  // `expired` stays unset.
  expect(states).toEqual([{ loggedIn: false, me: null, loginBusy: false }])
  expect(onExpired).not.toHaveBeenCalled()
})

test("a late response doesn't replace a newer version of the person's record", async () => {
  const responders: ((name: string) => void)[] = []
  routes['/api/auth/me'] = (request, response) =>
    responders.push((name) => replying(200, { ...ME, name })(request, response))
  const { session } = start({ token: storedToken() })
  const older = session.refreshMe()
  await expect.poll(() => responders.length).toBe(1)
  const newer = session.refreshMe()
  await expect.poll(() => responders.length).toBe(2)
  // The second request is answered first, which sets `latestUsed` to 2. The response to request 1
  // is then ignored, but its call still returns true because the record is current.
  responders[1]?.('新')
  await newer
  responders[0]?.('旧')
  expect(await Promise.all([older, newer])).toEqual([true, true])
  expect(session.state().me?.name).toBe('新')
})

test("after a request to view the client as somebody else, the person's record is outdated until reloaded", async () => {
  const responders: (() => void)[] = []
  const slow = (data: unknown): RequestListener => {
    return (request, response) => responders.push(() => replying(200, data)(request, response))
  }
  const { session } = start({ token: storedToken() })
  await session.refreshMe()
  expect(session.knowsMe()).toBe(true)

  routes['/api/auth/view-as'] = slow({})
  const changed = session.changeView({ method: 'POST', path: '/api/auth/view-as' })
  // The record itself isn't outdated yet; the running view change alone makes this false.
  expect(session.knowsMe()).toBe(false)
  await expect.poll(() => responders.length).toBe(1)
  routes['/api/auth/me'] = slow(ME)
  // This reload is request 2 and starts before the view change is answered, so its response may
  // still describe the old view.
  const before = session.refreshMe()
  await expect.poll(() => responders.length).toBe(2)
  // The answered change takes number 3 and sets `latestUsed` to it, so the response to request 2
  // is discarded and `before` resolves to false. Released the other way round, the reload would be
  // used.
  responders[0]?.()
  await changed
  responders[1]?.()
  expect(await before).toBe(false)
  expect(session.knowsMe()).toBe(false)

  routes['/api/auth/me'] = replying(200, ME)
  await session.ensureMe()
  expect(session.knowsMe()).toBe(true)
})

test("for a minute after a view change without a response, ensureMe reloads the person's record and drawing permission", async () => {
  const { session } = start({ token: storedToken() })
  await session.ensureMe()
  // The test relies on a 504 counting as a request without a response.
  routes['/api/auth/view-as'] = replying(504)
  await session.changeView({ method: 'POST', path: '/api/auth/view-as' })
  await session.ensureMe()
  // The reload succeeded, but it was requested before the minute was over, so the record still
  // counts as outdated.
  expect([session.canDraw(), session.knowsMe()]).toEqual([true, false])

  // The service changes the view only now.
  routes['/api/auth/me'] = replying(200, { ...ME, viewing_as: true })
  // The permission is already known here; `ensureMe` requests it again only because the record is
  // outdated.
  routes['/api/auth/visibility'] = replying(200, { can_draw: false })
  await session.ensureMe()
  expect(session.state().me?.viewing_as).toBe(true)
  expect([session.canDraw(), session.knowsMe()]).toEqual([false, false])

  // Taken after the view change, so it can't lie before the end of that minute. A record requested
  // at this time is no longer outdated.
  const inOneMinute = performance.now() + 60_000
  const clock = vi.spyOn(performance, 'now').mockReturnValue(inOneMinute)
  await session.ensureMe()
  clock.mockRestore()
  // Holds with the real clock restored, because `knowsMe` compares stored times and doesn't read
  // the clock.
  expect(session.knowsMe()).toBe(true)
})

test("ensureMe reloads the person's record after a failed load, but not again after a successful one", async () => {
  const { session } = start({ token: storedToken() })
  await session.refreshMe()
  routes['/api/auth/me'] = replying(500)
  expect(await session.refreshMe()).toBe(false)
  // A failed reload marks the record as outdated but keeps showing it.
  expect(session.state().me?.name).toBe('李梅')
  routes['/api/auth/me'] = replying(200, { ...ME, name: '李梅（店长）' })
  await session.ensureMe()
  await session.ensureMe()
  expect(session.state().me?.name).toBe('李梅（店长）')
  // One successful load, one failure and one reload; the last `ensureMe` sends nothing.
  expect(service.requests.filter(({ url }) => url === '/api/auth/me')).toHaveLength(3)
})

test('ensureMe requests the drawing permission again until a request succeeds', async () => {
  const { session } = start({ token: storedToken() })
  routes['/api/auth/visibility'] = replying(502)
  await session.ensureMe()
  // After a failure the permission is unknown, which `canDraw` reports as false, and `ensureMe`
  // asks again.
  expect(session.canDraw()).toBe(false)
  routes['/api/auth/visibility'] = replying(200, { can_draw: true })
  await session.ensureMe()
  await session.ensureMe()
  expect(session.canDraw()).toBe(true)
  expect(service.requests.filter(({ url }) => url === '/api/auth/visibility')).toHaveLength(2)
})

test('watchLogin detects a new login, even of the same person', async () => {
  const { session } = start({ token: storedToken() })
  // The returned function compares token objects, not persons, so loading the record leaves it
  // true, while a new login of person 7 makes it false.
  const isStill = session.watchLogin()
  await session.refreshMe()
  expect(isStill?.()).toBe(true)
  await session.logout()
  expect(session.watchLogin()).toBeNull()
  await session.login()
  expect([isStill?.(), session.watchLogin()?.()]).toEqual([false, true])
})
