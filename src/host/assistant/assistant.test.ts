/*
 * Runs the assistant against a local HTTP service, from a parsed question to the events that reach
 * the pages. `openAssistant` joins the real API client to a fetch that behaves like Electron's and
 * records events by channel, version 2 in `sentEvents` and version 1 in `sentV1Events`.
 * `startAnswer` leaves each response open, so a test can go on writing to it, end it or break it.
 * Events arrive asynchronously, so tests poll for them before they compare. The service, the lists
 * and the mock counts are shared state that is renewed before each test.
 */
import type { RequestListener, ServerResponse } from 'node:http'
import { PassThrough, Readable } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AiEvent, AiV2Event } from '../../core/ai_events'
import type { Rec } from '../../core/tools/readers'
import { parseAiV2AskInput } from '../../shared/ai_question'
import { parseAiAskInput } from '../../shared/ai_v1_question'
import { EVENTS } from '../../shared/channels'
import type { SendEvent } from '../../shared/channels'
import { createApiClient } from '../service/api_client'
import { replying, startTestService } from '../service/test_service'
import type { TestService } from '../service/test_service'
import { createAssistant } from './assistant'

let service: TestService
let sentEvents: AiV2Event[] = []
let sentV1Events: AiEvent[] = []
/**
 * Set by `openAssistant` to the listener that the assistant registers, so a test can act as a
 * window that has gone. It belongs to the assistant opened last.
 */
let losePage: (window: 'main' | 'ai') => void
const onUnauthorized = vi.fn()
const onUpgradeRequired = vi.fn()

beforeEach(async () => {
  service = await startTestService()
  sentEvents = []
  sentV1Events = []
  // Without this, the exact call counts expected of the two callbacks would include calls from
  // earlier tests.
  vi.clearAllMocks()
})
afterEach(() => {
  // Done here too, so that the timeout test can't leave fake timers behind if it fails halfway.
  vi.useRealTimers()
  service.stop()
})

/**
 * Imitates Electron's `fetch`, whose response body is a Node stream. Cancelling this stream doesn't
 * discard its buffered data, and only the abort signal closes the request.
 */
const electronFetch: typeof fetch = async (url, init) => {
  const response = await fetch(url, init)
  if (response.body === null) return response
  // Holds the data that has arrived but hasn't been read, which is what a reader can still get
  // after an abort.
  const body = new PassThrough()
  const arrive = (chunk: Uint8Array) => {
    // Small pieces give the reader several chunks to work through: 1,200 bytes become 500, 500 and
    // 200. The result of `write` is ignored, so data piles up in the buffer instead of slowing the
    // service down.
    for (let at = 0; at < chunk.length; at += 500) body.write(chunk.subarray(at, at + 500))
  }
  const writable = new WritableStream({ write: arrive, close: () => void body.end() })
  // An abort or a broken connection makes the pipe fail. Passing the error on makes the reader
  // fail as well, instead of waiting for data that won't come.
  response.body.pipeTo(writable).catch((error: Error) => body.destroy(error))
  // The original response serves as the options, which keeps its status and headers.
  return new Response(Readable.toWeb(body) as ReadableStream, response)
}

function openAssistant(timeoutMs = 5000) {
  const api = createApiClient({
    baseUrl: service.url,
    timeoutMs,
    fetch: electronFetch,
    getToken: () => 'secret',
    clientVersion: '1.2.3',
    onUnauthorized,
    onUpgradeRequired,
    warn: vi.fn(),
  })
  // Both windows share this function, so events are told apart by their channel and not by the
  // window they were sent to.
  const send: SendEvent = (event, payload) => {
    if (event === EVENTS.aiV2Event) sentEvents.push(payload as AiV2Event)
    if (event === EVENTS.aiEvent) sentV1Events.push(payload as AiEvent)
  }
  return createAssistant(api.openStream, {
    sendToMain: send,
    sendToChatWindows: send,
    onChatPageLost: (listener) => void (losePage = listener),
  })
}
const openQuestions = (timeoutMs?: number) => openAssistant(timeoutMs).v2

/**
 * Goes through the real parser, so the tests use questions in the form in which pages send them.
 * `more` overrides the defaults.
 */
const question = (requestId: string, more = {}) =>
  parseAiV2AskInput({
    requestId,
    conversationId: null,
    text: '昨天卖得怎么样',
    tier: 'eco',
    companies: null,
    ...more,
  })
const FIRST = 'request-1'
const OTHER = 'request-2'

/** Makes the service start an answer. The test continues it through `responseAt`. */
function startAnswer(text: string | Uint8Array = ': here\n\n') {
  // In order of arrival, so `responseAt(1)` belongs to the second question since this call.
  // Calling `startAnswer` again starts a new list.
  const responses: ServerResponse[] = []
  service.respondWith((_, response) => {
    response.writeHead(200, { 'content-type': 'text/event-stream' }).write(text)
    responses.push(response)
  })
  return { responseAt: (at: number) => responses[at] ?? expect.fail(`no request ${at}`) }
}

const event = (name: string, data: unknown) => `event: ${name}\ndata: ${JSON.stringify(data)}\n\n`
const names = (requestId = FIRST) =>
  sentEvents.filter((each) => each.requestId === requestId).map((each) => each.event)
/**
 * Returns a promise that must be awaited. It looks at the last event of this id only, so other
 * answers may still be running.
 */
const hasEnded = (requestId = FIRST) =>
  expect.poll(() => names(requestId).at(-1)).toMatch(/^(done|error)$/)

test('a question is sent with the login token, and without its empty fields', async () => {
  startAnswer(event('done', {}))
  const context = { objectType: 'shop', objectKey: 's1' }
  const more = { conversationId: 8, companies: ['suyan'], context, evidence: '依据' }
  await openQuestions().ask(question(FIRST, more))
  // An empty list of companies must leave out `scope` altogether, as the second body below shows.
  await openQuestions().ask(question(OTHER, { companies: [] }))
  expect(service.requests[0]).toMatchObject({ method: 'POST', url: '/api/ai/v2/chat' })
  expect(service.requests[0]?.headers).toMatchObject({
    accept: 'text/event-stream',
    'accept-encoding': 'identity',
    authorization: 'Bearer secret',
    'content-type': 'application/json',
    'x-client-version': '1.2.3',
  })
  expect(service.requests.map(({ body }) => JSON.parse(body) as unknown)).toEqual([
    {
      conversation_id: 8,
      text: '昨天卖得怎么样',
      tier: 'eco',
      scope: { companies: ['suyan'] },
      evidence: '依据',
      context: { object_type: 'shop', object_key: 's1' },
    },
    { text: '昨天卖得怎么样', tier: 'eco' },
  ])
})

test('an answer that arrives byte by byte is forwarded as whole events, up to its "done" event', async () => {
  const { responseAt } = startAnswer()
  const questions = openQuestions()
  const reply = await questions.ask(question(FIRST))
  expect(reply).toEqual({ ok: true, status: 200, error: null, data: null })
  // The Chinese characters take three bytes each and the emoji four, so single bytes cut through
  // them and the decoder has to keep the incomplete ones. "pulse" isn't a name that pages handle,
  // so it must be dropped.
  const bytes = Buffer.from(event('delta', { text: '昨天付款 🛒' }) + event('pulse', 1))
  for (const byte of bytes) responseAt(0).write(Uint8Array.of(byte))
  await expect.poll(() => names()).toEqual(['delta'])
  expect(sentEvents[0]).toEqual({ requestId: FIRST, event: 'delta', data: { text: '昨天付款 🛒' } })
  // The text after "done" comes in the same write, so it is probably parsed along with it and must
  // still be ignored.
  responseAt(0).write(event('done', { message_id: 7 }) + event('delta', { text: 'more' }))
  await hasEnded()
  // The service never ends this response. It closes because the client aborts the request once the
  // answer is finished.
  await expect.poll(() => responseAt(0).destroyed).toBe(true)
  expect(names()).toEqual(['delta', 'done'])
  expect(questions.stop(FIRST)).toBe(false)
})

// Each row gives the expected ending, its description and what the service does. The first needs
// the parser's final flush, as no blank line completes the event. In the last, no event is ever
// completed, so the limits on text and events can't apply and the parser itself has to report the
// overflow.
test.each<[string, string, (response: ServerResponse) => unknown]>([
  [
    'done',
    'a last event without a blank line',
    (response) => response.end('event: done\ndata: {}'),
  ],
  [
    'interrupted',
    'a stream without a "done" event',
    (response) => response.end(event('delta', { text: '好' })),
  ],
  ['interrupted', 'a broken connection', (response) => response.destroy()],
  ['overflow', 'an endless event', (response) => response.write(`data: ${'x'.repeat(1_000_001)}`)],
])('an answer ends once, as "%s", after %s', async (ended, _, act) => {
  const { responseAt } = startAnswer()
  await openQuestions().ask(question(FIRST))
  act(responseAt(0))
  await hasEnded()
  const last = sentEvents.at(-1)
  if (ended === 'done') expect(last).toMatchObject({ event: 'done', data: {} })
  else expect(last).toMatchObject({ event: 'error', data: { ended } })
  expect(names().filter((name) => name === 'error' || name === 'done')).toHaveLength(1)
})

test('an answer is cut off at the text limit and at the event limit, and small pieces of text are joined', async () => {
  // These are 200,000 characters. The first 12,000 events fill the limit of 120,000 exactly, and
  // the next one adds nothing but exceeds it, which ends the answer.
  const { responseAt } = startAnswer(event('delta', { text: '长'.repeat(10) }).repeat(20_000))
  const questions = openQuestions()
  await questions.ask(question(FIRST))
  await hasEnded()
  const text = sentEvents.flatMap(({ event, data }) =>
    event === 'delta' ? (data as Rec).text : [],
  )
  expect(text.join('')).toHaveLength(120_000)
  // Text is sent at most once per interval, so 12,000 pieces arrive as a few events.
  expect(text.length).toBeLessThan(50)
  expect(sentEvents.at(-1)?.data).toMatchObject({ ended: 'overflow' })
  await expect.poll(() => responseAt(0).destroyed).toBe(true)

  startAnswer(event('delta', { text: '好' }) + event('step', {}).repeat(1000))
  await questions.ask(question(OTHER))
  await hasEnded(OTHER)
  // An event is sent before it is counted against the limit of 500, so the 501st still gets
  // through. The text comes first because a step flushes the buffered text before it is sent.
  expect(names(OTHER)).toEqual(['delta', ...Array<string>(501).fill('step'), 'error'])
})

test('an answer times out after 30 seconds without data, but comments keep it alive', async () => {
  const { responseAt } = startAnswer()
  // Fakes only these two, as the test service needs the other timers.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Asked after the timers are faked, as the first idle timer starts together with the answer.
  await openQuestions().ask(question(FIRST))
  for (let comments = 0; comments < 3; comments += 1) {
    responseAt(0).write(': thinking\n\n')
    // This timer is real. It gives the comment time to cross the connection and restart the idle
    // timer before the fake clock moves on.
    await wait(30)
    await vi.advanceTimersByTimeAsync(29_000)
  }
  expect(sentEvents).toEqual([])
  // Now 29 + 1 seconds have passed since the last comment, which reaches the limit. Before that,
  // 87 seconds went by without a timeout, as no single gap was longer than 29.
  await vi.advanceTimersByTimeAsync(1000)
  expect(sentEvents).toEqual([
    {
      requestId: FIRST,
      event: 'error',
      data: {
        detail: '超过 30 秒没有收到新内容，已断开；回答可能在后台补全，稍后刷新可见',
        ended: 'timeout',
      },
    },
  ])
  vi.useRealTimers()
  await expect.poll(() => responseAt(0).destroyed).toBe(true)
})

test('stopping an answer leaves others running, and the id of the stopped answer can be used again', async () => {
  const { responseAt } = startAnswer()
  const questions = openQuestions()
  await questions.ask(question(FIRST))
  await questions.ask(question(OTHER))
  // Refused without a request, so `responseAt(1)` below is still the answer to the other question.
  expect(await questions.ask(question(FIRST))).toMatchObject({
    ok: false,
    status: 0,
    error: '这次提问已经在进行中',
  })
  expect([questions.stop(FIRST), questions.stop('unknown'), questions.stop(null)]).toEqual([
    true,
    false,
    false,
  ])
  await hasEnded()
  expect(sentEvents.at(-1)?.data).toMatchObject({ ended: 'stopped' })
  await expect.poll(() => responseAt(0).destroyed).toBe(true)
  responseAt(1).write(event('delta', { text: '好' }))
  await expect.poll(() => names(OTHER)).toEqual(['delta'])

  // The id is free by now, because it is released before the "error" event is sent, and `hasEnded`
  // has waited for that event.
  expect(await questions.ask(question(FIRST))).toMatchObject({ ok: true })
  losePage('ai')
  await hasEnded(OTHER)
  // The first id has one "error" from each of its two runs.
  expect([names(), names(OTHER)]).toEqual([
    ['error', 'error'],
    ['delta', 'error'],
  ])
})

test('a question that is stopped before its answer begins fails, and the page gets no event', async () => {
  service.respondWith(() => undefined)
  const questions = openQuestions()
  const reply = questions.ask(question(FIRST))
  // Makes sure that the request is under way, so that the stop interrupts it while the client
  // waits for a response.
  await expect.poll(() => service.requests).toHaveLength(1)
  // The id is registered before the request is opened, so it can be stopped although no answer
  // exists yet.
  expect(questions.stop(FIRST)).toBe(true)
  expect(await reply).toMatchObject({
    ok: false,
    status: 0,
    error: '已停止，回答可能在后台补全，稍后刷新可见',
  })
  // The reply already reports the failure, and events are only sent for answers that have begun.
  expect(sentEvents).toEqual([])
  expect(questions.stop(FIRST)).toBe(false)
})

const FAILED = '没取到数据，请稍后刷新；还不行请找管理员'
/**
 * Sends an error whose JSON breaks off inside a string and leaves the response open, so its
 * message can't be read.
 */
const refusalWithoutEnd: RequestListener = (_, response) => {
  response.writeHead(503, { 'content-type': 'application/json' }).write('{"detail": "维')
}
// The columns are the case, the expected status, message and data, and the service's behaviour.
// The status isn't always the one sent: an HTML page with status 200 is reported as 502, and a
// question without a response as 0.
test.each<[string, number, string, unknown, RequestListener]>([
  [
    'an error with a message',
    409,
    '额度用完了',
    { detail: '额度用完了' },
    replying(409, { detail: '额度用完了' }),
  ],
  ['an error without a message', 500, FAILED, 'Oops', replying(500, 'Oops')],
  ['an error whose body never ends', 503, FAILED, null, refusalWithoutEnd],
  ['an empty response', 204, FAILED, null, replying(204)],
  ['an HTML page', 502, FAILED, null, replying(200, '<p>登录', { 'content-type': 'text/html' })],
  ['no response', 0, '服务器响应超时，请稍后重试', null, () => undefined],
  ['a broken connection', 0, '网络连接失败，请稍后重试', null, (_, response) => response.destroy()],
  [
    'a 401 for an expired login',
    401,
    '登录已过期',
    { detail: '登录已过期' },
    replying(401, { detail: '登录已过期' }),
  ],
  [
    'a 426 for an outdated client',
    426,
    '请更新',
    { detail: '请更新' },
    replying(426, { detail: '请更新' }),
  ],
])('a question that gets %s fails with a message', async (_, status, error, data, listener) => {
  service.respondWith(listener)
  // The short timeout keeps the cases quick in which the service never finishes.
  const questions = openQuestions(300)
  expect(await questions.ask(question(FIRST))).toEqual({ ok: false, status, error, data })
  expect(questions.stop(FIRST)).toBe(false)
  expect(sentEvents).toEqual([])
  expect(onUnauthorized).toHaveBeenCalledTimes(status === 401 ? 1 : 0)
  // This includes the 426 case, which only fails the question.
  expect(onUpgradeRequired).not.toHaveBeenCalled()
})

test('an invalid or empty question is refused without a request', async () => {
  const { v1, v2 } = openAssistant()
  const bad = { ok: false, status: 0, error: '提问参数不对，请刷新页面后重试', data: null }
  expect([await v2.ask(null), await v1.ask(null)]).toEqual([bad, bad])
  // `v1Question` is declared further down, which works because this callback runs after the whole
  // module has been evaluated.
  expect(await v1.ask(v1Question({ content: ' ' }))).toMatchObject({
    error: '请先写下想问的内容',
  })
  expect(service.requests).toEqual([])
})

const v1Question = (more: Rec) =>
  parseAiAskInput({
    requestId: FIRST,
    conversationId: null,
    content: null,
    templateId: null,
    shopCode: null,
    blocks: ['sales'],
    window: { from: '2026-03-01', to: '2026-03-02' },
    mode: 'results',
    modelTier: 'pro',
    model: null,
    company: 'suyan',
    todoId: null,
    ...more,
  })

test('version 1 of the assistant has its own request format, and closing the assistant window does not stop its answers', async () => {
  const { responseAt } = startAnswer(event('meta', {}) + event('step', {}))
  const { v1 } = openAssistant()
  expect(await v1.ask(v1Question({ templateId: 3 }))).toMatchObject({ ok: true })
  // With a shop code, the shop's fields are sent too. The first question has none, so its blocks
  // and company are left out, as is its mode "results".
  await v1.ask(v1Question({ requestId: OTHER, content: '看看', shopCode: 's1', mode: 'combine' }))
  const window = { from: '2026-03-01', to: '2026-03-02' }
  const shop = { shop_code: 's1', blocks: ['sales'], company: 'suyan' }
  expect(service.requests.map(({ url, body }) => [url, JSON.parse(body)])).toEqual([
    ['/api/ai/chat/stream', { template_id: 3, window, model_tier: 'pro' }],
    [
      '/api/ai/chat/stream',
      { content: '看看', ...shop, window, mode: 'combine', model_tier: 'pro' },
    ],
  ])
  // Must have no effect here, or the second answer would end with "error" instead of "done".
  losePage('ai')
  responseAt(1).end(event('done', {}))
  // The "step" events are missing because version 1 doesn't accept that name.
  await expect.poll(() => sentV1Events.map((each) => each.event)).toEqual(['meta', 'meta', 'done'])
  losePage('main')
  // The fourth event ends the first answer, the only one still running.
  await expect.poll(() => sentV1Events).toHaveLength(4)
  expect(sentV1Events.at(-1)?.data).toMatchObject({
    ended: 'stopped',
    retry: 'no',
    unfinished: false,
  })
  expect(sentEvents).toEqual([])
})
