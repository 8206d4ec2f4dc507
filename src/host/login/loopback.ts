import { timingSafeEqual } from 'node:crypto'
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { LoginFailure } from '../../shared/login_reasons'

export type CallbackResult =
  | { readonly ok: true; readonly code: string }
  | { readonly ok: false; readonly reason: LoginFailure }

const LOOPBACK_HOST = '127.0.0.1'
const CALLBACK_PATH = '/cb'
/** Shown in the browser after the login. */
const CALLBACK_PAGE_TEXT = {
  /** A code has arrived, but the login can still fail. */
  ok: '岚禾百货·OA 已收到登录信息，请关闭这个页面，回到 OA。',
  fail: '岚禾百货·OA 没有登录成功，请关闭这个页面，回到 OA 重新点一次登录。',
}

const failed = (reason: LoginFailure): CallbackResult => Object.freeze({ ok: false, reason })

const reply = (response: ServerResponse, status: number, text: string) =>
  response
    .writeHead(status, {
      'Content-Type': 'text/plain; charset=utf-8',
      'Cache-Control': 'no-store',
      Connection: 'close',
    })
    .end(text)

/** Compares in constant time, so that the state can't be guessed by timing. */
function safeEqual(a: string, b: string): boolean {
  const [left, right] = [Buffer.from(a), Buffer.from(b)]
  return left.length === right.length && timingSafeEqual(left, right)
}

/** Reads the code from the browser's callback. Fails without a code or with a wrong state. */
function parseCallback(target: string, expectedState: string): CallbackResult {
  const [path, ...rest] = target.split('?')
  const query = new URLSearchParams(rest.join('?'))
  const code = query.get('code')
  const isOurs = path === CALLBACK_PATH && safeEqual(query.get('state') ?? '', expectedState)
  return isOurs && code ? Object.freeze({ ok: true, code }) : failed('retry')
}

function waitForCallback(server: Server, expectedState: string, timeoutMs: number) {
  let close: (reason: LoginFailure) => void = () => undefined

  const result = new Promise<CallbackResult>((settle) => {
    let waiting = true

    function end(outcome: CallbackResult) {
      waiting = false
      clearTimeout(timer)
      server.close()
      settle(outcome)
    }

    close = (reason) => {
      if (!waiting) return
      end(failed(reason))
      server.closeAllConnections()
    }
    const timer = setTimeout(close, timeoutMs, 'timeout')

    server.on('request', (request: IncomingMessage, response: ServerResponse) => {
      const target = request.url ?? ''
      if (!waiting || request.method !== 'GET' || !target.startsWith(`${CALLBACK_PATH}?`)) {
        reply(response, 404, 'Not Found')
        return
      }
      const callback = parseCallback(target, expectedState)
      end(callback)
      // Closes the connections only after the browser has received its page.
      response.once('close', () => server.closeAllConnections())
      if (callback.ok) reply(response, 200, CALLBACK_PAGE_TEXT.ok)
      else reply(response, 400, CALLBACK_PAGE_TEXT.fail)
    })
  })

  return { result, close }
}

/**
 * Starts a local server that waits for one callback from the browser after the login.
 * Rejects if the server can't listen.
 */
export async function startLoopback(expectedState: string, timeoutMs: number) {
  const server = createServer()
  server.listen(0, LOOPBACK_HOST)
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  return Object.freeze({
    redirectUri: `http://${LOOPBACK_HOST}:${port}${CALLBACK_PATH}`,
    ...waitForCallback(server, expectedState, timeoutMs),
  })
}
