import type { Net } from 'electron'
import { obj } from '../../src/core/tools/readers'
import { request } from './client_request'
import type { PartOf } from './real'
import { toService } from './service_place'
import { headForHost } from './session'

const BEYOND_BYTES = /[^\u0000-\u00ff]/

/** As in Electron, cancelling the body doesn't end the request; only the signal does. */
function withoutCancel(body: ReadableStream<Uint8Array>) {
  const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>()
  body.pipeTo(writable, { preventCancel: true }).catch(() => null)
  return readable
}

/** A response as Electron would return it, or null if Electron's request would hang. */
function asElectronResponse(response: Response): Response | null {
  const { statusText, headers } = headForHost(response)
  const odd = [...headers, ['status', statusText] as const].find(([, value]) =>
    BEYOND_BYTES.test(value),
  )
  if (odd) {
    // In Electron such a header causes an error that can't be caught, and an English error box.
    console.error(`[desktop] Electron can't pass on this response header: ${odd.join(': ')}`)
    return null
  }
  const { status, body } = response
  return new Response(body && withoutCancel(body), { status, statusText, headers })
}

/** Rethrows an error. A refused connection gets the message that it has in Electron. */
function asElectronError(error: unknown): never {
  const cause = error instanceof Error ? obj(error.cause) : null
  throw cause?.code === 'ECONNREFUSED' ? new Error('net::ERR_CONNECTION_REFUSED') : error
}

/**
 * Stands in for Electron's HTTP client, without cookies and proxies. `fetch` refuses
 * `redirect: 'manual'`, with which Electron's fails at the first redirect.
 */
export const net = {
  request,
  async fetch(input: string | GlobalRequest, init?: RequestInit) {
    if (init?.redirect === 'manual') throw new Error('Redirect was cancelled')
    const request = typeof input === 'string' ? toService(input) : input
    const response = await fetch(request, init).catch(asElectronError)
    return asElectronResponse(response) ?? new Promise<Response>(() => undefined)
  },
} satisfies PartOf<Net>
