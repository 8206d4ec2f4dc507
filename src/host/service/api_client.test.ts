import type { RequestListener, ServerResponse } from 'node:http'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ApiRequest } from '../../shared/records'
import { createApiClient, requestWithViewRefresh } from './api_client'
import type { Fetch } from './send_request'
import { replying, startTestService } from './test_service'
import type { TestService } from './test_service'

let service: TestService
let token: string | null = 'secret'
const hooks = { onUnauthorized: vi.fn(), onUpgradeRequired: vi.fn(), warn: vi.fn() }

beforeEach(async () => {
  service = await startTestService()
  token = 'secret'
  vi.clearAllMocks()
})
afterEach(() => {
  vi.useRealTimers()
  service.stop()
})

const clientOf = (timeoutMs = 5000, through: Fetch = fetch) =>
  createApiClient({
    baseUrl: service.url,
    timeoutMs,
    fetch: through,
    getToken: () => token,
    clientVersion: '1.2.3',
    ...hooks,
  })

const refusing =
  (error: string): Fetch =>
  () =>
    Promise.reject(new Error(error))

const INBOX: ApiRequest = { method: 'GET', path: '/api/hub/inbox' }

test('a request is sent with its query, body, token and client version', async () => {
  service.respondWith(replying(200, { id: 1 }))
  const result = await clientOf().request({
    method: 'POST',
    path: '/api/feedback',
    params: { a: null, b: '', c: 0, d: false, 词: '凉 席' },
    body: null,
  })
  expect(result).toEqual({
    ok: true,
    status: 200,
    data: { id: 1 },
    error: null,
    noAudioReason: null,
  })
  expect(Object.isFrozen(result)).toBe(true)
  expect(service.requests[0]?.url).toBe('/api/feedback?c=0&d=false&%E8%AF%8D=%E5%87%89+%E5%B8%AD')
  expect(service.requests[0]?.body).toBe('null')
  expect(service.requests[0]?.headers).toMatchObject({
    accept: 'application/json',
    authorization: 'Bearer secret',
    'content-type': 'application/json',
    'x-client-version': '1.2.3',
  })
})

const NETWORK = '网络连接失败，请稍后重试'
const NO_DATA = '没取到数据，请稍后刷新；还不行请找管理员'

test.each([
  ['a short error message', replying(500, { detail: '库存没同步' }), 500, '库存没同步'],
  ['plain text', replying(500, 'Oops'), 500, NO_DATA],
  ['a traceback', replying(500, { detail: 'Error:\n  at /srv/oa/db.py' }), 500, NO_DATA],
  ['a very long message', replying(500, { detail: 'x'.repeat(201) }), 500, NO_DATA],
  ['a blank message', replying(500, { detail: ' ' }), 500, NO_DATA],
  ['a list of errors', replying(422, { detail: [{}] }), 422, '提交内容不合法'],
  ['a redirect', replying(302, '', { location: '/api/elsewhere' }), 0, NETWORK],
  ['a dropped connection', ((_, response) => response.destroy()) as RequestListener, 0, NETWORK],
])('%s gives a failed result with a message for the user', async (_, listener, status, error) => {
  service.respondWith(listener)
  expect(await clientOf().request(INBOX)).toMatchObject({ ok: false, status, error })
  expect(service.requests).toHaveLength(1)
})

test('a failed write without a reason is not reported as missing data', async () => {
  service.respondWith(replying(500, 'Oops'))
  const write: ApiRequest = { method: 'POST', path: '/api/feedback' }
  expect((await clientOf().request(write)).error).toBe('没办成，请稍后再试；还不行请找管理员')
})

test.each([
  ['a dropped connection', true, fetch],
  ['a refused connection', undefined, refusing('net::ERR_CONNECTION_REFUSED')],
  ['a connection reset', true, refusing('net::ERR_CONNECTION_RESET')],
])('after %s `unanswered` (request may have arrived) is %s', async (_, unanswered, through) => {
  service.respondWith((_request, response) => response.destroy())
  const { status, unanswered: isUnanswered } = await clientOf(5000, through).request(INBOX)
  expect([status, isUnanswered]).toEqual([0, unanswered])
})

test.each([
  ['invalid JSON', replying(200, '{"items": [', { 'content-type': 'application/json' })],
  [
    'a truncated response',
    ((_, response) => {
      response.writeHead(200, { 'content-length': 100 }).write('{', () => response.destroy())
    }) as RequestListener,
  ],
  [
    'a response that never ends',
    ((_, response) => {
      response.writeHead(200).write('{')
    }) as RequestListener,
  ],
])('%s gives a successful result without data', async (_, listener) => {
  service.respondWith(listener)
  expect(await clientOf(300).request(INBOX)).toMatchObject({ ok: true, status: 200, data: null })
})

test('a response that exceeds the size limit is aborted', async () => {
  const answered = new Promise<ServerResponse>((resolve) => {
    service.respondWith((_, response) => {
      response.writeHead(200, { 'content-type': 'application/json' })
      const more = (error?: Error | null) => {
        if (!error) response.write(' '.repeat(1_000_000), more)
      }
      more()
      resolve(response)
    })
  })
  const result = clientOf(60_000).request(INBOX)
  const response = await answered
  expect(await result).toMatchObject({ ok: true, status: 200, data: null })
  await expect.poll(() => response.destroyed).toBe(true)
})

const PAGE = '<!doctype html><title>网关登录</title>'
const cutOff: RequestListener = (_, response) => {
  response.writeHead(200, { 'content-type': 'text/html', 'content-length': 100 })
  response.write('<', () => response.destroy())
}
const page = (status: number, body: string) =>
  replying(status, body, { 'content-type': 'text/html; charset=utf-8' })

test.each<[string, boolean, number, RequestListener]>([
  ['a login page', false, 502, page(200, PAGE)],
  ['a truncated page', false, 502, cutOff],
  ['an error page', false, 502, page(403, PAGE)],
  ['an empty body', true, 200, page(200, '')],
  ['status 204', true, 204, page(204, '')],
])('an HTML response with %s counts as success: %s', async (_, ok, status, listener) => {
  service.respondWith(listener)
  for (const as of ['json', 'bytes'] as const)
    expect(await clientOf().request({ ...INBOX, as })).toMatchObject({ ok, status })
})

test.each<[string, true | undefined, RequestListener]>([
  ['a 504', true, replying(504, 'Gateway Time-out')],
  ["a 502 with a gateway's page", true, page(502, PAGE)],
  ['a 502 with a message from the service', undefined, replying(502, { detail: '上游没通' })],
])(
  'after %s `unanswered` (request may have been carried out) is %s',
  async (_, unanswered, listener) => {
    service.respondWith(listener)
    expect((await clientOf().request(INBOX)).unanswered).toBe(unanswered)
  },
)

test('a request without a response fails with a timeout message', async () => {
  service.respondWith(() => undefined)
  expect(await clientOf(100).request(INBOX)).toMatchObject({
    status: 0,
    error: '服务器响应超时，请稍后重试',
  })
})

test.each([
  ['GET', '/api/hub/inbox', 15, 15],
  ['GET', '/api/voice/messages/7/audio', 15, 45],
  ['GET', '/api/voice/messages/7/audio', 60, 60],
  ['POST', '/api/feedback/assist', 15, 60],
] as const)(
  '%s %s with a configured timeout of %i s times out after %i s',
  async (method, path, configured, seconds) => {
    vi.useFakeTimers()
    const silent = () => new Promise<Response>(() => undefined)
    const settled = vi.fn()
    void clientOf(configured * 1000, silent)
      .request({ method, path })
      .then(settled)
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1)
    expect(settled).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1)
    expect(settled).toHaveBeenCalledOnce()
    vi.useRealTimers()
  },
)

test('a question that is already stopped is not sent', async () => {
  const question = { path: '/api/ai/v2/chat', body: {}, stop: AbortSignal.abort() }
  expect(await clientOf().openStream(question)).toMatchObject({ ok: false, status: 0 })
  expect(service.requests).toEqual([])
})

test('a request for bytes returns bytes, but the JSON of a failure is parsed', async () => {
  const audio = { ...INBOX, path: '/api/voice/messages/7/audio', as: 'bytes' } as const
  service.respondWith(replying(200, 'ID3'))
  expect((await clientOf().request(audio)).data).toEqual(new Uint8Array([73, 68, 51]))
  expect(service.requests[0]?.headers.accept).toBe('*/*')
  service.respondWith(replying(404, { detail: '没有这条消息' }))
  expect((await clientOf().request(audio)).data).toEqual({ detail: '没有这条消息' })
})

test('the reason for missing audio is read only from a 204 response', async () => {
  const reason = { 'x-no-audio-reason': 'daily_limit' }
  service.respondWith(replying(204, undefined, reason))
  expect(await clientOf().request(INBOX)).toMatchObject({
    data: null,
    noAudioReason: 'daily_limit',
  })
  service.respondWith(replying(200, {}, reason))
  expect((await clientOf().request(INBOX)).noAudioReason).toBeNull()
})

test('a 401 reports the token that was sent, not a newer one', async () => {
  service.respondWith((request, response) => {
    token = 'newer'
    replying(401, { detail: '登录已失效' })(request, response)
  })
  expect(await clientOf().request(INBOX)).toMatchObject({ status: 401, error: '登录已失效' })
  expect(hooks.onUnauthorized.mock.calls).toEqual([['secret']])

  service.respondWith(page(401, PAGE))
  await clientOf().request(INBOX)
  expect(hooks.onUnauthorized).toHaveBeenLastCalledWith('newer')
})

test('without a token no request is sent', async () => {
  token = null
  expect(await clientOf().request(INBOX)).toMatchObject({ status: 401, error: '未登录' })
  expect(hooks.onUnauthorized.mock.calls).toEqual([[null]])
  expect(service.requests).toEqual([])
})

test('status 426 reports that a newer client is required', async () => {
  service.respondWith(replying(426, {}))
  await clientOf().request(INBOX)
  expect(hooks.onUpgradeRequired).toHaveBeenCalledOnce()
})

test('`request` refuses paths reserved for the main process, `requestMain` and `uploadMain` all others', async () => {
  service.respondWith(replying(200, {}))
  const { request, requestMain, uploadMain } = clientOf()
  const ticket: ApiRequest = { method: 'POST', path: '/api/pixora/launch-ticket' }
  const upload = {
    contentType: 'multipart/form-data; boundary=x',
    body: new Uint8Array([1, 2, 3]),
    headers: { 'X-Cipher-Sha256': 'ab', Authorization: 'mine' },
    timeoutMs: 5000,
  }
  const refusal = { ok: false, status: 0, error: 'OA 客户端不允许调用这个接口' }
  expect(await request(ticket)).toMatchObject(refusal)
  expect(await requestMain(INBOX)).toMatchObject(refusal)
  expect(await uploadMain({ ...upload, path: '/api/feedback' })).toMatchObject(refusal)
  expect(service.requests).toEqual([])
  expect(hooks.warn.mock.calls).toEqual([
    [expect.stringContaining('POST /api/pixora/launch-ticket')],
    [expect.stringContaining('GET /api/hub/inbox')],
    [expect.stringContaining('POST /api/feedback')],
  ])

  expect((await requestMain(ticket)).ok).toBe(true)
  expect((await uploadMain({ ...upload, path: '/api/orderupload/upload' })).ok).toBe(true)
  expect(service.requests[1]?.headers).toMatchObject({
    'content-type': upload.contentType,
    'content-length': '3',
    'x-cipher-sha256': 'ab',
    authorization: 'Bearer secret',
  })
})

test('an invalid client version is refused when the API client is created', () => {
  const deps = { baseUrl: '', timeoutMs: 1, fetch, getToken: () => null, ...hooks }
  expect(() => createApiClient({ ...deps, clientVersion: '1.2' })).toThrow(
    '客户端版本号必须是 x.y.z：1.2',
  )
})

test("viewing as somebody else reloads the person's record, and a read-only view refuses writes", async () => {
  const done: string[] = []
  let canReloadMe = true
  let me = { person_no: '7', roles: [], read_only: false }
  const api = clientOf()
  const session = {
    api,
    state: () => ({ me }),
    changeView: api.request,
    refreshMe: () => Promise.resolve((done.push('me'), canReloadMe)),
    refreshCanDraw: () => Promise.resolve(done.push('draw')),
  }
  const viewAs: ApiRequest = { method: 'POST', path: '/api/auth/view-as' }

  service.respondWith(replying(403, { detail: '不能切换' }))
  expect((await requestWithViewRefresh(viewAs, session)).error).toBe('不能切换')
  expect(done).toEqual([])

  service.respondWith(replying(200, { ok: true }))
  expect((await requestWithViewRefresh(viewAs, session)).data).toEqual({ ok: true })
  expect(done).toEqual(['me', 'draw'])

  // Without a response, the service may have changed the view.
  service.respondWith(replying(504))
  expect((await requestWithViewRefresh(viewAs, session)).ok).toBe(false)
  expect(done).toEqual(['me', 'draw', 'me', 'draw'])

  service.respondWith(replying(200, { ok: true }))
  canReloadMe = false
  expect(await requestWithViewRefresh(viewAs, session)).toMatchObject({
    status: 503,
    error: '视角已切换，身份刷新失败，请重试',
  })

  // A third request would only prolong the wait for a service that doesn't respond.
  service.respondWith(replying(504))
  expect((await requestWithViewRefresh(viewAs, session)).ok).toBe(false)
  expect(done.slice(4)).toEqual(['me', 'me'])

  me = { ...me, read_only: true }
  const refusal = await requestWithViewRefresh({ method: 'POST', path: '/api/no/such' }, session)
  expect(refusal).toMatchObject({ status: 403, error: '切换视角时只能看，不能改' })
})
