import type { ApiRequest, ApiResult } from '../../../shared/records'
import { plain } from './plain'

export type Params = ApiRequest['params']

/**
 * The result when the bridge throws, as it does for a response that is nested a thousand levels
 * deep. A write may have been carried out by then.
 */
const bridgeFailure = ({ method }: ApiRequest): ApiResult => ({
  ok: false,
  status: 502,
  data: null,
  error: null,
  noAudioReason: null,
  ...(method !== 'GET' && { unanswered: true }),
})

/**
 * Whether a GET succeeded without a body. The response was cut off then, as the service sends a 204
 * for "no content".
 */
const isCutOff = ({ method }: ApiRequest, { ok, status, data }: ApiResult) =>
  method === 'GET' && ok && (data ?? '') === '' && status !== 204

async function send(request: ApiRequest): Promise<ApiResult> {
  try {
    const response = await mv.api(plain(request))
    return isCutOff(request, response) ? { ...bridgeFailure(request), unreadable: true } : response
  } catch (error) {
    console.warn(`${request.method} ${request.path}: ${(error as Error).message}`)
    return bridgeFailure(request)
  }
}

/**
 * Sends requests to the OA service. A failed request resolves to a result with `ok: false`; it
 * never rejects.
 */
export const api = Object.freeze({
  get: (path: string, params?: Params) => send({ method: 'GET', path, params }),
  /** Downloads a file; `data` has its bytes. */
  bytes: (path: string, params?: Params) => send({ method: 'GET', path, params, as: 'bytes' }),
  post: (path: string, body?: unknown, params?: Params) =>
    send({ method: 'POST', path, body, params }),
  /** A POST whose response is a file. */
  postForBytes: (path: string, body?: unknown) => send({ method: 'POST', path, body, as: 'bytes' }),
  put: (path: string, body?: unknown, params?: Params) =>
    send({ method: 'PUT', path, body, params }),
  patch: (path: string, body?: unknown) => send({ method: 'PATCH', path, body }),
  del: (path: string) => send({ method: 'DELETE', path }),
})

/**
 * Returns a function that builds paths below `base` and URL-encodes each segment.
 *
 *     const path = pathsBelow('/api/plan')
 *     api.get(path('tasks', id))
 */
export const pathsBelow =
  (base: string) =>
  (...segments: readonly (string | number)[]): string =>
    [base, ...segments.map((segment) => encodeURIComponent(segment))].join('/')

export type Api = typeof api
