import type { ApiRequest, ApiResult } from '../../../shared/records'
import { plain } from './plain'

export type Params = ApiRequest['params']

/** The bridge carries no answer that is nested a thousand deep; by then the service has done its part. */
const lostOnTheWay = ({ method }: ApiRequest): ApiResult => ({
  ok: false,
  status: 502,
  data: null,
  error: null,
  noAudioReason: null,
  ...(method !== 'GET' && { unanswered: true }),
})

/** Nothing came of what was asked for, though a status did. Who has nothing to give says so: 204. */
const isBroken = ({ method }: ApiRequest, { ok, status, data }: ApiResult) =>
  method === 'GET' && ok && (data ?? '') === '' && status !== 204

async function send(request: ApiRequest): Promise<ApiResult> {
  try {
    const response = await mv.api(plain(request))
    return isBroken(request, response) ? { ...lostOnTheWay(request), unreadable: true } : response
  } catch (error) {
    console.warn(`${request.method} ${request.path}: ${(error as Error).message}`)
    return lostOnTheWay(request)
  }
}

/** The page's way to the service. A request that fails comes back as a result, not as an error. */
export const api = Object.freeze({
  get: (path: string, params?: Params) => send({ method: 'GET', path, params }),
  /** Gets a file; its bytes are the answer's data. */
  bytes: (path: string, params?: Params) => send({ method: 'GET', path, params, as: 'bytes' }),
  post: (path: string, body?: unknown, params?: Params) =>
    send({ method: 'POST', path, body, params }),
  /** The same for an answer that is a file. */
  postForBytes: (path: string, body?: unknown) => send({ method: 'POST', path, body, as: 'bytes' }),
  put: (path: string, body?: unknown, params?: Params) =>
    send({ method: 'PUT', path, body, params }),
  patch: (path: string, body?: unknown) => send({ method: 'PATCH', path, body }),
  del: (path: string) => send({ method: 'DELETE', path }),
})

/**
 * Paths of the service below a common beginning; whatever stands in a segment stays in it.
 *
 *     const path = pathsBelow('/api/plan')
 *     api.get(path('tasks', id))
 */
export const pathsBelow =
  (base: string) =>
  (...segments: readonly (string | number)[]): string =>
    [base, ...segments.map((segment) => encodeURIComponent(segment))].join('/')

export type Api = typeof api
