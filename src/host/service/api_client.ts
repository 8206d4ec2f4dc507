import { obj, shortLine } from '../../core/tools/readers'
import { clientVersionOf } from '../../core/tools/version'
import { VIEW_CONTROL_PATHS, VIEW_READ_ONLY, viewBlocksRequest } from '../../core/view_as'
import type { ApiRequest, ApiResult, Me } from '../../shared/records'
import { isAllowedRequest, isMainOnlyRequest } from './allow_lists'
import { isGoodStatus, sendRequest } from './send_request'
import type { Answered, Call, Fetch, Outcome } from './send_request'

const NOT_ALLOWED = 'OA 客户端不允许调用这个接口'
const NETWORK_ERROR = '网络连接失败，请稍后重试'
const TIMEOUT_ERROR = '服务器响应超时，请稍后重试'
const NOT_LOGGED_IN = '未登录'
const UNPROCESSABLE = '提交内容不合法'
const FETCH_FAIL_TEXT = '没取到数据，请稍后刷新；还不行请找管理员'
const WRITE_FAIL_TEXT = '没办成，请稍后再试；还不行请找管理员'
const VIEW_NOT_REFRESHED = '视角已切换，身份刷新失败，请重试'

/** Minimum timeout in milliseconds for responses that are slow to generate, such as speech. */
const MIN_TIMEOUTS: readonly (readonly [path: RegExp, atLeast: number])[] = [
  [/^\/api\/voice\/messages\/[0-9]+\/audio$/, 45_000],
  [/^\/api\/feedback\/assist$/, 60_000],
]

export type Request = (request: ApiRequest) => Promise<ApiResult>

/** A request with a binary body, such as an encrypted file. */
export interface UploadRequest {
  readonly path: string
  readonly contentType: string
  readonly body: Uint8Array<ArrayBuffer>
  readonly headers: Readonly<Record<string, string>>
  readonly timeoutMs: number
}

/** A request with a streamed response, such as a question to the assistant. */
export interface StreamRequest {
  readonly path: string
  readonly body: unknown
  /** Aborts the request, also while its response is being streamed. */
  readonly stop: AbortSignal
}

/** The stream of a response that has begun, or a failure like that of any other request. */
export type OpenedStream =
  | { readonly ok: true; readonly status: number; readonly chunks: ReadableStream<Uint8Array> }
  | (ApiResult & { readonly ok: false })

export interface ApiClientDeps {
  readonly baseUrl: string
  readonly timeoutMs: number
  readonly fetch: Fetch
  readonly getToken: () => string | null
  /** Called with the token that the service refused; null if there was no token to send. */
  readonly onUnauthorized: (token: string | null) => void
  readonly onUpgradeRequired: () => void
  readonly clientVersion: string
  readonly warn: (text: string) => void
}

/** A failed result with the client's own message instead of one from the service. */
export const refused = (status: number, error: string): ApiResult & { readonly ok: false } =>
  Object.freeze({ ok: false, status, data: null, error, noAudioReason: null })

type ReadBody = (response: Response) => Promise<unknown>

const readText: ReadBody = async (response) => {
  if (response.status === 204) return null
  const isJson = response.headers.get('content-type')?.includes(JSON_TYPE)
  return isJson ? response.json() : response.text()
}

const readBytes: ReadBody = async (response) =>
  response.ok && response.status !== 204
    ? new Uint8Array(await response.arrayBuffer())
    : readText(response)

const isHtml = (headers: Headers) =>
  headers.get('content-type')?.toLowerCase().includes('text/html') ?? false

/** Returns the body of a successful response as a stream, of a failed one as text or JSON. */
const readStream: ReadBody = async (response) =>
  response.ok && !isHtml(response.headers) ? response.body : readText(response)

/** The service's own message if it is one short line, otherwise a general one. */
function errorTextOf(status: number, body: unknown, failText: string): string {
  return shortLine(obj(body)?.detail) ?? (status === 422 ? UNPROCESSABLE : failText)
}

/** Whether a gateway has responded with its login or error page, instead of the service. */
function isForeignPage({ status, headers, body }: Answered): boolean {
  const isEmpty = status === 204 || (body as string | Uint8Array | null)?.length === 0
  return isHtml(headers) && !isEmpty
}

const BAD_GATEWAY = 502
const GATEWAY_TIMEOUT = 504
/**
 * Whether the service may have carried out the request, although it didn't respond. If the service
 * restarts during a request, nginx responds with status 502 and its own page.
 */
function isUnanswered(outcome: Outcome<unknown>): boolean {
  if (outcome.kind !== 'answered') return outcome.kind !== 'unreachable'
  const { status } = outcome
  return status === GATEWAY_TIMEOUT || (status === BAD_GATEWAY && isForeignPage(outcome))
}

/** `failText` is the message for a failure without a reason. */
function readResult(outcome: Outcome<unknown>, failText: string): ApiResult {
  if (outcome.kind !== 'answered')
    return refused(0, outcome.kind === 'timeout' ? TIMEOUT_ERROR : NETWORK_ERROR)
  if (isForeignPage(outcome)) return refused(502, failText)
  const { status, headers, body } = outcome
  const ok = isGoodStatus(status)
  return Object.freeze({
    ok,
    status,
    data: body,
    error: ok ? null : errorTextOf(status, body, failText),
    noAudioReason: status === 204 ? headers.get('x-no-audio-reason') : null,
  })
}

function resultOf(outcome: Outcome<unknown>, failText: string): ApiResult {
  const result = readResult(outcome, failText)
  return isUnanswered(outcome) ? Object.freeze({ ...result, unanswered: true }) : result
}

const JSON_TYPE = 'application/json'

const jsonBody = (body: unknown) => ({
  headers: { 'content-type': JSON_TYPE },
  body: JSON.stringify(body),
})

function queryOf(params: ApiRequest['params'] = {}): string {
  const given = Object.entries(params).filter(
    ([, value]) => value !== undefined && value !== null && value !== '',
  )
  const query = new URLSearchParams(given.map(([name, value]) => [name, String(value)]))
  return given.length > 0 ? `?${query}` : ''
}

/** Sends requests to the OA service. Stateless: the token comes from `getToken`. */
export function createApiClient({ baseUrl, timeoutMs, fetch, ...deps }: ApiClientDeps) {
  const clientVersion = clientVersionOf(deps.clientVersion)

  /**
   * Refuses a request that is on no allow list. Also warns in the terminal, because pages show
   * status 0 as a connection failure.
   */
  function notAllowed(method: string, path: string) {
    deps.warn(`接口不在允许清单里：${method} ${path}`)
    return refused(0, NOT_ALLOWED)
  }

  async function send(call: Call, accept = JSON_TYPE, read = readText): Promise<ApiResult> {
    const token = deps.getToken()
    if (token === null) {
      deps.onUnauthorized(null)
      return refused(401, NOT_LOGGED_IN)
    }
    const headers = {
      ...call.headers,
      accept,
      authorization: `Bearer ${token}`,
      'x-client-version': clientVersion,
    }
    const outcome = await sendRequest(fetch, { ...call, headers }, read)
    const status = outcome.kind === 'answered' ? outcome.status : 0
    if (status === 401) deps.onUnauthorized(token)
    // Not for streams: an update could restart the client during a question to the assistant.
    if (status === 426 && read !== readStream) deps.onUpgradeRequired()
    // A question to the assistant is a POST, but loads its answer.
    const isLoad = call.method === 'GET' || read === readStream
    return resultOf(outcome, isLoad ? FETCH_FAIL_TEXT : WRITE_FAIL_TEXT)
  }

  const requestIf =
    (isAllowed: typeof isAllowedRequest): Request =>
    async ({ method, path, params, body, as }) => {
      if (!isAllowed(method, path)) return notAllowed(method, path)
      const minTimeoutMs = MIN_TIMEOUTS.find(([pattern]) => pattern.test(path))?.[1] ?? 0
      const call: Call = {
        url: baseUrl + path + queryOf(params),
        method,
        timeoutMs: Math.max(timeoutMs, minTimeoutMs),
        ...(body === undefined ? { headers: {} } : jsonBody(body)),
      }
      return as === 'bytes' ? send(call, '*/*', readBytes) : send(call)
    }

  return Object.freeze({
    /** Sends a request that pages may send, too. */
    request: requestIf(isAllowedRequest),

    /** Sends a request that only the main process may send. `Main` is not the main window. */
    requestMain: requestIf(isMainOnlyRequest),

    /** Requests a streamed response. The timeout covers only the wait for its beginning. */
    async openStream({ path, body, stop }: StreamRequest): Promise<OpenedStream> {
      if (!isMainOnlyRequest('POST', path)) return notAllowed('POST', path)
      const json = jsonBody(body)
      // A gateway that compresses the stream would hold the text back.
      const headers = { ...json.headers, 'accept-encoding': 'identity' }
      const call = { url: baseUrl + path, method: 'POST', timeoutMs, stop, ...json, headers }
      const result = await send(call, 'text/event-stream', readStream)
      const { ok, status, data } = result
      if (!ok) return { ...result, ok }
      return data instanceof ReadableStream
        ? { ok, status, chunks: data }
        : refused(status, FETCH_FAIL_TEXT)
    },

    /** Like `requestMain`, for a binary body. */
    async uploadMain({ path, contentType, ...upload }: UploadRequest): Promise<ApiResult> {
      if (!isMainOnlyRequest('POST', path)) return notAllowed('POST', path)
      // `Headers` converts the names to lower case. `send` then replaces a passed `Authorization` with
      // the login's token.
      const headers = new Headers({ ...upload.headers, 'content-type': contentType })
      return send({
        ...upload,
        url: baseUrl + path,
        method: 'POST',
        headers: Object.fromEntries(headers),
      })
    },
  })
}

interface ViewedSession {
  readonly api: { readonly request: Request }
  readonly state: () => { readonly me: Me | null }
  readonly changeView: Request
  readonly refreshMe: () => Promise<boolean>
  readonly refreshCanDraw: () => Promise<unknown>
}

/**
 * Sends a page's request, unless the person views the client as somebody else and may not send it.
 * Starting or ending such a view also reloads the person's record, even if the response is lost.
 */
export async function requestWithViewRefresh(
  request: ApiRequest,
  session: ViewedSession,
): Promise<ApiResult> {
  if (viewBlocksRequest(session.state().me, request)) return refused(403, VIEW_READ_ONLY)
  const changesView = request.method === 'POST' && VIEW_CONTROL_PATHS.has(request.path)
  if (!changesView) return session.api.request(request)
  const result = await session.changeView(request)
  if (!result.ok && !result.unanswered) return result
  if (await session.refreshMe()) await session.refreshCanDraw()
  else if (result.ok) return refused(503, VIEW_NOT_REFRESHED)
  return result
}
