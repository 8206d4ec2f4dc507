/**
 * A sample drawing application. It gets a login ticket from the client and redeems it on the
 * application's site, which returns the page to show. The stand-in for Electron shows that page in
 * a window, and the program ends.
 */
import { randomBytes } from 'node:crypto'
import { connect } from 'node:net'
import type { Socket } from 'node:net'
import { createInterface } from 'node:readline'
import { isObj, str } from '../../src/core/tools/readers'
import { pipeName } from '../../src/host/drawing_app/pipe_listener'
import { drawingSite, toService } from '../electron_shim/service_place'
import { challengeOf } from '../service/logins'
import { SOCKET_VARIABLE } from './shim_socket'
import type { ShimHello, ShowRequest } from './shim_socket'

const NONCE = /^(?:--oa-launch=|pixora:\/\/launch\?ch=)(\S+)$/

/** Reads the next line as JSON. Rejects if the connection closes first. */
const lineOf = (socket: Socket) =>
  new Promise<unknown>((resolve, reject) => {
    createInterface({ input: socket }).once('line', (line) => resolve(JSON.parse(line)))
    socket.once('error', reject)
    socket.once('close', () => reject(new Error('the connection was closed')))
  })

/** Redeems a login ticket with its verifier; returns the page to show. */
async function redeem(ticket: unknown, verifier: string) {
  const response = await fetch(toService(`${drawingSite}/api/passport/redeem`), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ ticket, verifier }),
  })
  return str(((await response.json()) as { page?: unknown }).page)
}

const loginPage = (message = '') => `/pixora/login?${new URLSearchParams({ message }).toString()}`

/**
 * Asks the client that started this program for a login. Returns the page to show, or null if the
 * window only has to come to the front.
 */
async function askClient(nonce: string, { isLoggedIn }: ShimHello): Promise<string | null> {
  const verifier = randomBytes(32).toString('base64url')
  const hello = isLoggedIn
    ? { state: 'already_logged_in' }
    : { state: 'need_login', challenge: challengeOf(verifier) }
  const client = connect(pipeName(nonce))
  client.write(`${JSON.stringify({ v: 1, type: 'hello', ...hello })}\n`)
  const reply = await lineOf(client)
  if (!isObj(reply) || reply.type === 'bye') return null
  return reply.type === 'ticket'
    ? redeem(reply.ticket, verifier)
    : loginPage(str(reply.message) ?? '')
}

const shim = connect(process.env[SOCKET_VARIABLE] ?? '')
const state = (await lineOf(shim)) as ShimHello
const nonce = process.argv.map((word) => NONCE.exec(word)?.[1]).find(Boolean)
const page = nonce
  ? await askClient(nonce, state).catch(() => loginPage())
  : state.isLoggedIn
    ? null
    : loginPage()
shim.end(`${JSON.stringify({ page } satisfies ShowRequest)}\n`)
