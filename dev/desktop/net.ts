import type { Net } from 'electron'
import type { PartOf } from './real'
import { toService } from './service_place'

/** The shell's own HTTP client. It keeps no cookies, follows no proxy and can't stop at a redirect. */
export const net = {
  fetch(input: string | GlobalRequest, init?: RequestInit) {
    if (init?.redirect === 'manual') return Promise.reject(new Error('Redirect was cancelled'))
    return fetch(typeof input === 'string' ? toService(input) : input, init)
  },
} satisfies PartOf<Net>
