import type { Net } from 'electron'
import { obj } from '../../src/core/tools/readers'
import { request } from './client_request'
import type { PartOf } from './real'
import { toService } from './service_place'
import { headForHost } from './session'

const BEYOND_BYTES = /[^\u0000-\u00ff]/

/** Whoever gives up a body leaves its request open: only the signal ends that. */
function heldOpen(body: ReadableStream<Uint8Array>) {
  const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>()
  body.pipeTo(writable, { preventCancel: true }).catch(() => null)
  return readable
}

/** An answer as the real shell hands it on; null when it never does. */
function handedOn(response: Response): Response | null {
  const { statusText, headers } = headForHost(response)
  const odd = [...headers, ['status', statusText] as const].find(([, value]) =>
    BEYOND_BYTES.test(value),
  )
  if (odd) {
    // There it fails where nobody can catch it, and a box tells the person so, in English.
    console.error(`[desktop] A header can't be copied: ${odd.join(': ')}`)
    return null
  }
  const { status, body } = response
  return new Response(body && heldOpen(body), { status, statusText, headers })
}

/** The shell names its errors otherwise. */
function asShellError(error: unknown): never {
  const cause = error instanceof Error ? obj(error.cause) : null
  throw cause?.code === 'ECONNREFUSED' ? new Error('net::ERR_CONNECTION_REFUSED') : error
}

/** The shell's own HTTP client. It keeps no cookies and follows no proxy, and `fetch` can't stop at a redirect. */
export const net = {
  request,
  async fetch(input: string | GlobalRequest, init?: RequestInit) {
    if (init?.redirect === 'manual') throw new Error('Redirect was cancelled')
    const asked = typeof input === 'string' ? toService(input) : input
    const response = await fetch(asked, init).catch(asShellError)
    return handedOn(response) ?? new Promise<Response>(() => undefined)
  },
} satisfies PartOf<Net>
