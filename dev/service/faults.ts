import type { ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { int, isObj, obj, str } from '../../src/core/tools/readers'
import type { Rec } from '../../src/core/tools/readers'
import { Refusal, Reply } from './router'

/** A simulated fault. Several effects can be combined, such as a delay and an error. */
export interface Fault {
  /** The path of the requests; `*` matches any text. */
  readonly path: string
  /** Null for any method. */
  readonly method: string | null
  /** Milliseconds to wait before anything else happens. */
  readonly slow: number
  /** Holds requests until the faults are cleared, so that a test can act while they wait. */
  readonly held: boolean
  /** Accepts the request, but never responds. */
  readonly silent: boolean
  /** Closes the connection in the middle of the response. */
  readonly cut: boolean
  /** The response to send instead. */
  readonly reply: Reply | null
  /** How many requests pass before the fault applies. */
  after: number
  /** How many more requests the fault affects; null for all. */
  times: number | null
}

const CUT_AFTER = 3
const RUBBISH = new Reply(200, '{"items": [{"id": ', { 'Content-Type': 'application/json' })

const texts = (value: unknown) =>
  Object.fromEntries(Object.entries(obj(value) ?? {}).map(([name, text]) => [name, String(text)]))

function replyOf(raw: Rec) {
  if (raw.rubbish === true) return RUBBISH
  const redirect = str(raw.redirect)
  if (redirect) return new Reply(302, null, { Location: redirect })
  const status = int(raw.status)
  if (status === null && !('body' in raw)) return null
  const headers = texts(raw.headers)
  if (!('body' in raw)) return new Reply(status ?? 200, null, headers)
  if (typeof raw.body === 'string') return new Reply(status ?? 200, raw.body, headers)
  const type = { 'Content-Type': 'application/json' }
  return new Reply(status ?? 200, JSON.stringify(raw.body), { ...type, ...headers })
}

export function faultOf(raw: unknown): Fault {
  const path = isObj(raw) ? str(raw.path) : null
  if (!isObj(raw) || !path) throw new Refusal(422, 'path is missing')
  return {
    path,
    method: str(raw.method),
    slow: int(raw.slow) ?? 0,
    held: raw.held === true,
    silent: raw.silent === true,
    cut: raw.cut === true,
    reply: replyOf(raw),
    after: int(raw.after) ?? 0,
    times: int(raw.times),
  }
}

function matches(pattern: string, path: string) {
  const plain = pattern.replace(/[\\^$.+?()[\]{}|]/g, '\\$&').replaceAll('*', '.*')
  return new RegExp(`^${plain}$`).test(path)
}

export function createFaults() {
  let faults: Fault[] = []
  let held: (() => void)[] = []
  return Object.freeze({
    /** Adds a fault. If several faults match a request, the newest applies. */
    add: (fault: Fault) => void faults.unshift(fault),
    clear() {
      faults = []
      held.forEach((resume) => resume())
      held = []
    },
    cleared: () => new Promise<void>((resume) => held.push(resume)),
    /** The number of requests that are being held. */
    held: () => held.length,
    faultFor(method: string, path: string): Fault | null {
      const fault = faults.find(
        (each) =>
          each.times !== 0 &&
          (each.method === null || each.method === method) &&
          matches(each.path, path),
      )
      if (fault && fault.after > 0) {
        fault.after -= 1
        return null
      }
      if (fault?.times) fault.times -= 1
      return fault ?? null
    },
  })
}

/** Sends part of a response, then closes the connection. */
export async function cutOff(response: ServerResponse, { status, headers, body }: Reply) {
  if (body === null || typeof body === 'string' || body instanceof Uint8Array) {
    const bytes = Buffer.from(body ?? '')
    response.writeHead(status, { ...headers, 'Content-Length': bytes.length + 100 })
    response.write(bytes.subarray(0, Math.ceil(bytes.length / 2)))
  } else {
    response.writeHead(status, headers)
    let pieces = 0
    for await (const piece of body) {
      response.write(piece)
      if ((pieces += 1) === CUT_AFTER) break
    }
  }
  await wait(20)
  response.destroy()
}
