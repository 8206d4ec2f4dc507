import type { Net } from 'electron'
import { request } from './client_request'
import type { PartOf } from './real'
import { toService } from './service_place'
import { headersForHost } from './session'

const BEYOND_BYTES = /[^\u0000-\u00ff]/

/** An answer as the real shell hands it on; null when it never does. */
function handedOn(url: string, answer: Response): Response | null {
  const headers = headersForHost(url, answer.headers)
  const odd = headers.find(([, value]) => BEYOND_BYTES.test(value))
  if (odd) {
    // There it fails where nobody can catch it, and a box tells the person so, in English.
    console.error(`[desktop] A header can't be copied: ${odd.join(': ')}`)
    return null
  }
  const { status, statusText } = answer
  return new Response(answer.body, { status, statusText, headers })
}

/** The shell's own HTTP client. It keeps no cookies and follows no proxy, and `fetch` can't stop at a redirect. */
export const net = {
  request,
  async fetch(input: string | GlobalRequest, init?: RequestInit) {
    if (init?.redirect === 'manual') throw new Error('Redirect was cancelled')
    const answer = await fetch(typeof input === 'string' ? toService(input) : input, init)
    return handedOn(answer.url, answer) ?? new Promise<Response>(() => undefined)
  },
} satisfies PartOf<Net>
