/*
 * Runs pipe sessions over real local connections, while timers, login state and ticket requests
 * are under the test's control. `beforeEach` opens a session under a fresh nonce, `call` plays the
 * application, and the tests compare what it receives with the session's phase and log. Timers
 * don't fire by themselves: `runOut` runs those with a given duration.
 */
import { randomBytes } from 'node:crypto'
import { connect } from 'node:net'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startPipeSession } from './launch_session'
import type { LaunchSession } from './launch_session'
import { createNetPipeListener, pipeName } from './pipe_listener'
import { MSG_FALLBACK, MSG_INCOMPATIBLE, MSG_SESSION_CHANGED } from './pipe_protocol'
import type { TicketResult } from './pipe_protocol'

const CHALLENGE = 'c'.repeat(43)
const TICKET = 't'.repeat(43)
const NEED_LOGIN = JSON.stringify({
  v: 1,
  type: 'hello',
  state: 'need_login',
  challenge: CHALLENGE,
})
const LOGGED_IN = JSON.stringify({ v: 1, type: 'hello', state: 'already_logged_in' })

let nonce: string
let session: LaunchSession
let logged: string[]
/** The running timers of the session. */
let waits: Map<object, { run: () => void; ms: number }>
/**
 * Tests replace this function during a session. The session therefore gets a wrapper that looks it
 * up at each call.
 */
let isSameLogin: () => boolean
const requestTicket = vi.fn<(challenge: string) => Promise<TicketResult>>()

beforeEach(async () => {
  nonce = randomBytes(16).toString('hex')
  logged = []
  waits = new Map()
  isSameLogin = () => true
  requestTicket.mockReset().mockResolvedValue({ ok: true, ticket: TICKET, expiresIn: 60 })
  session = await startPipeSession(nonce, {
    listener: createNetPipeListener(),
    timers: {
      // The handle is a new object, which makes it a unique key. As cleared timers leave the map,
      // its size shows how many are still running.
      setTimeout(run, ms) {
        const handle = {}
        waits.set(handle, { run, ms })
        return handle
      },
      clearTimeout: (handle) => void waits.delete(handle as object),
    },
    sessionStill: () => isSameLogin(),
    requestTicket,
    log: (text) => logged.push(text.replace('Pixora 澜图工坊拉起：', '')),
  })
})
afterEach(() => session.cancel())

/**
 * Copies the timers first, because running one may clear others and so change the map.
 */
const runOut = (ms: number) =>
  [...waits.values()].filter((wait) => wait.ms === ms).forEach(({ run }) => run())

/** Connects to the pipe, sends data, and collects the response until the connection is closed. */
function call(data: string | Uint8Array) {
  const socket = connect(pipeName(nonce))
  let received = ''
  socket.on('data', (chunk) => (received += chunk.toString()))
  // The session destroys connections, and some tests connect after the pipe is closed. Without a
  // listener, a resulting socket error would be thrown.
  socket.on('error', () => undefined)
  socket.write(data)
  const closed = new Promise<string>((resolve) => socket.on('close', () => resolve(received)))
  return { socket, closed }
}
const responseTo = (data: string | Uint8Array) => call(data).closed
const error = (message: string) => `${JSON.stringify({ v: 1, type: 'error', message })}\n`

test('the application gets one ticket for its challenge, and other connections are closed', async () => {
  const silent = call('')
  // One timer is the session's and the other belongs to the silent connection. Waiting for both
  // ensures that this connection is accepted before the next one claims the session.
  await expect.poll(() => waits.size).toBe(2)
  // The carriage return is harmless, as JSON allows it as white space after the value. The second
  // line is ignored, as a connection gets one hello message.
  expect(await responseTo(`${NEED_LOGIN}\r\n${LOGGED_IN}\n`)).toBe(
    `{"v":1,"type":"ticket","ticket":"${TICKET}","expires_in":60}\n`,
  )
  expect(requestTicket.mock.calls).toEqual([[CHALLENGE]])
  expect(await silent.closed).toBe('')
  expect(await responseTo(`${NEED_LOGIN}\n`)).toBe('')
  expect([session.phase(), logged, waits.size]).toEqual(['done', ['已把登录票据交给客户端'], 0])
})

test('an application that is already logged in gets no ticket', async () => {
  expect(await responseTo(`${LOGGED_IN}\n`)).toBe('{"v":1,"type":"bye"}\n')
  expect(requestTicket).not.toHaveBeenCalled()
  expect(logged).toEqual(['客户端已登录，只拉前台'])
})

test('if the user logs out during the ticket request, the ticket is not sent', async () => {
  // The login check before the request still passes, and the one after it fails.
  requestTicket.mockImplementation(() => {
    isSameLogin = () => false
    return Promise.resolve({ ok: true, ticket: TICKET, expiresIn: 60 })
  })
  expect(await responseTo(`${NEED_LOGIN}\n`)).toBe(error(MSG_SESSION_CHANGED))
  expect(logged).toEqual(['未能免登录，已告知客户端'])
})

test('if the user has logged out, no ticket is requested', async () => {
  isSameLogin = () => false
  expect(await responseTo(`${NEED_LOGIN}\n`)).toBe(error(MSG_SESSION_CHANGED))
  expect(requestTicket).not.toHaveBeenCalled()
})

// Length is counted in characters, not in UTF-16 units: 120 emoji take 240 units and are still
// accepted.
test.each<[string, TicketResult | Error, string]>([
  ['a plain message', { ok: false, message: ' 今天的次数用完了 ' }, '今天的次数用完了'],
  ['a message with a path', { ok: false, message: 'POST /api/x 失败' }, MSG_FALLBACK],
  ['a message with a host name', { ok: false, message: '连不上 oa.lanhe.example' }, MSG_FALLBACK],
  ['a message with a line break', { ok: false, message: '不行\n真的' }, MSG_FALLBACK],
  ['a message of 120 characters', { ok: false, message: '😀'.repeat(120) }, '😀'.repeat(120)],
  ['a message of 121 characters', { ok: false, message: '字'.repeat(121) }, MSG_FALLBACK],
  ['a ticket that is too long', { ok: true, ticket: `${TICKET}t`, expiresIn: 60 }, MSG_FALLBACK],
  ['an expired ticket', { ok: true, ticket: TICKET, expiresIn: 0 }, MSG_FALLBACK],
  ['an exception', new Error('gone'), MSG_FALLBACK],
])(
  'if the ticket request returns %s, the application gets a readable message',
  async (_, result, message) => {
    if (result instanceof Error) requestTicket.mockRejectedValue(result)
    else requestTicket.mockResolvedValue(result)
    expect(await responseTo(`${NEED_LOGIN}\n`)).toBe(error(message))
  },
)

test('invalid messages are refused, and the application can still connect afterwards', async () => {
  // Spaces after the JSON value don't change its meaning, so only the length decides. 4096 bytes
  // without a line end are refused, and so is a line end after 4096 bytes, but one after 4095 is
  // accepted.
  const padded = (size: number) => LOGGED_IN.padEnd(size)
  for (const data of [
    'GET / HTTP/1.1\n',
    '[]\n',
    LOGGED_IN.replace('1', '"1"') + '\n',
    LOGGED_IN.replace('hello', 'ticket') + '\n',
    Buffer.from([0xff, 0x0a]),
    padded(4096),
    `${padded(4096)}\n`,
  ])
    expect(await responseTo(data)).toBe('')
  // Keeps the length of the challenge and puts in one character that isn't allowed. Unlike the
  // other invalid messages, this one gets an answer.
  expect(await responseTo(`${NEED_LOGIN.replace('cc', 'c+')}\n`)).toBe(error(MSG_INCOMPATIBLE))
  expect(session.phase()).toBe('waiting')
  expect(await responseTo(`${padded(4095)}\n`)).toContain('bye')
})

test('a connection without a complete message is closed after 10 seconds, and the session ends after 90', async () => {
  const silent = call('{"v":')
  await expect.poll(() => waits.size).toBe(2)
  runOut(10_000)
  expect(await silent.closed).toBe('')

  let respond: (ticket: TicketResult) => void = () => undefined
  // Keeps the request pending until the test calls `respond`, so that the session can time out in
  // between.
  requestTicket.mockReturnValue(new Promise((resolve) => (respond = resolve)))
  const asking = call(`${NEED_LOGIN}\n`)
  await expect.poll(() => session.phase()).toBe('claimed')
  runOut(90_000)
  // The ticket arrives after the session has ended and must not be sent.
  respond({ ok: true, ticket: TICKET, expiresIn: 60 })
  expect(await asking.closed).toBe('')
  // Cancelling a session that has ended does nothing, so the log keeps its single entry.
  session.cancel()
  expect(logged).toEqual(['等待客户端超时'])
})

test('if the application disconnects before it gets its ticket, the session ends', async () => {
  requestTicket.mockReturnValue(new Promise(() => undefined))
  const asking = call(`${NEED_LOGIN}\n`)
  await expect.poll(() => session.phase()).toBe('claimed')
  // The request never settles here, so only the closed connection can end the session.
  asking.socket.destroy()
  await expect.poll(() => logged).toEqual(['客户端已断开'])
})

test('on Windows the pipe has the path of a named pipe, and only a valid nonce is accepted', () => {
  const name = '0123456789abcdef'.repeat(2)
  expect(pipeName(name, 'win32')).toBe(`\\\\.\\pipe\\lhoa-pixora-launch-${name}`)
  // The wrong names are in upper case, one digit short, and followed by a path.
  for (const wrong of [name.toUpperCase(), name.slice(1), `${name}\\..`])
    expect(() => pipeName(wrong)).toThrow('nonce 不合法')
})
