/*
 * Hands one login ticket to the first connection that sends a valid hello line. The phase moves
 * from 'waiting' to 'claimed' to 'done' and never back, and the callbacks check it because a
 * timeout, a disconnection or a cancellation can come between any two steps. `onConnection`
 * collects the line, `claim` shuts out other connections, and `deliverTicket` and `sendReply`
 * answer. `end` cleans up and logs the outcome.
 */
import type { Timers } from '../../core/tools/timers'
import { pipeName } from './pipe_listener'
import type { Connection, PipeListener } from './pipe_listener'
import {
  encodeMsg,
  MSG_FALLBACK,
  MSG_INCOMPATIBLE,
  MSG_SESSION_CHANGED,
  parseHello,
  PIPE_MSG_MAX,
  replyOf,
} from './pipe_protocol'
import type { Hello, Reply, TicketResult } from './pipe_protocol'

const HELLO_TIMEOUT_MS = 10_000
const SESSION_TIMEOUT_MS = 90_000
const WRITE_TIMEOUT_MS = 30_000

const OUTCOME_TEXT = {
  logged_in: '客户端已登录，只拉前台',
  ticket_sent: '已把登录票据交给客户端',
  error_sent: '未能免登录，已告知客户端',
  peer_gone: '客户端已断开',
  timeout: '等待客户端超时',
  cancelled: '本次拉起已作废',
} as const
type Outcome = keyof typeof OUTCOME_TEXT

/** 'claimed': the application has sent its hello message and is getting its reply. */
export type Phase = 'waiting' | 'claimed' | 'done'

export interface LaunchSessionDeps {
  readonly listener: PipeListener
  readonly timers: Timers
  /** Whether the login is still the same as at the start of the launch. */
  readonly sessionStill: () => boolean
  readonly requestTicket: (challenge: string) => Promise<TicketResult>
  readonly log: (text: string) => void
}

const LINE_END = 0x0a

/**
 * Opens a named pipe through which the drawing application gets one login ticket. The application
 * is started afterwards, with the nonce that is part of the pipe's name.
 */
export async function startPipeSession(nonce: string, deps: LaunchSessionDeps) {
  const { listener, timers, sessionStill: isSameLogin, requestTicket } = deps
  const log = (text: string) => deps.log(`Pixora 澜图工坊拉起：${text}`)
  const pipe = pipeName(nonce)

  let phase: Phase = 'waiting'
  const isIn = (wanted: Phase) => phase === wanted
  const open = new Set<Connection>()
  let claiming: Connection | null = null
  let timer: unknown = null

  function closeAllBut(except: Connection | null) {
    for (const connection of [...open]) if (connection !== except) connection.destroy()
  }

  // The first outcome wins, and later calls do nothing. The phase changes before connections are
  // destroyed, so that their close handlers don't report 'peer_gone' as well.
  function end(outcome: Outcome, keepOpen: Connection | null = null) {
    if (isIn('done')) return
    phase = 'done'
    timers.clearTimeout(timer)
    listener.close()
    closeAllBut(keepOpen)
    log(OUTCOME_TEXT[outcome])
  }

  function sendReply(connection: Connection, reply: Reply, outcome: Outcome) {
    const dropConnection = () => {
      connection.destroy()
      end('peer_gone')
    }
    // Limits the wait for an application that stays connected but doesn't read its reply.
    const writeTimer = timers.setTimeout(dropConnection, WRITE_TIMEOUT_MS)
    connection.write(encodeMsg(reply), (error) => {
      timers.clearTimeout(writeTimer)
      // The session may have timed out or been cancelled during the write. Its outcome is then
      // already logged.
      if (isIn('done')) return
      if (error) return dropConnection()
      connection.end()
      // This connection is spared from `destroy`, which could discard a reply that is still on its
      // way.
      end(outcome, connection)
    })
  }

  async function deliverTicket(connection: Connection, challenge: string) {
    const refuse = () =>
      sendReply(connection, { type: 'error', message: MSG_SESSION_CHANGED }, 'error_sent')
    if (!isSameLogin()) return refuse()
    const ticket = await requestTicket(challenge).catch((): TicketResult => ({
      ok: false,
      message: MSG_FALLBACK,
    }))
    // The session may have ended during the request, for example because the application
    // disconnected.
    if (!isIn('claimed')) return
    // If the user has logged out during the request, the ticket must not be sent.
    if (!isSameLogin()) return refuse()
    const reply = replyOf(ticket)
    // The outcome follows the reply, not the request: `replyOf` can turn an unusable ticket into
    // an error.
    sendReply(connection, reply, reply.type === 'ticket' ? 'ticket_sent' : 'error_sent')
  }

  function claim(connection: Connection, hello: Hello) {
    phase = 'claimed'
    claiming = connection
    listener.close()
    closeAllBut(connection)
    if (hello.state === 'need_login') void deliverTicket(connection, hello.challenge)
    else sendReply(connection, { type: 'bye' }, 'logged_in')
  }

  // Leaves the phase at 'waiting', so that another connection can still claim the session. The
  // hello timer keeps running and closes this connection if the write hangs.
  function refuseChallenge(connection: Connection) {
    log('有连接的校验串不合规，已告知版本不兼容并断开该连接')
    const text = encodeMsg({ type: 'error', message: MSG_INCOMPATIBLE })
    connection.write(text, (error) => (error ? connection.destroy() : connection.end()))
  }

  function onConnection(connection: Connection) {
    if (!isIn('waiting')) return connection.destroy()
    let received: Uint8Array = new Uint8Array()
    let hasSentHello = false
    const helloTimer = timers.setTimeout(() => connection.destroy(), HELLO_TIMEOUT_MS)
    open.add(connection)

    connection.onClose(() => {
      timers.clearTimeout(helloTimer)
      open.delete(connection)
      if (isIn('claimed') && connection === claiming) end('peer_gone')
    })
    connection.onData((chunk) => {
      if (hasSentHello || !isIn('waiting')) return
      received = Buffer.concat([received, chunk])
      const at = received.indexOf(LINE_END)
      // Waits for more data while there is no line end and the limit isn't reached.
      if (at < 0 && received.length < PIPE_MSG_MAX) return
      // With a limit of 4096, a line end at index 4095 is accepted and one at 4096 is not.
      const hello = at < 0 || at >= PIPE_MSG_MAX ? null : parseHello(received.subarray(0, at))
      hasSentHello = true
      if (hello === 'bad_challenge') return refuseChallenge(connection)
      timers.clearTimeout(helloTimer)
      if (hello === null) connection.destroy()
      else claim(connection, hello)
    })
  }

  // Waits until the pipe is open, so that the caller starts the application only when it can
  // connect. If this fails, no session timer is left behind.
  await listener.listen(pipe, onConnection)
  timer = timers.setTimeout(() => end('timeout'), SESSION_TIMEOUT_MS)

  return Object.freeze({ phase: () => phase, cancel: () => end('cancelled') })
}

export type LaunchSession = Awaited<ReturnType<typeof startPipeSession>>
