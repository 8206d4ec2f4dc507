/** Electron's `net.fetch`, or any function like it. */
export type Fetch = (url: string, init: RequestInit) => Promise<Response>

export interface Call {
  readonly url: string
  readonly method: string
  readonly headers: Readonly<Record<string, string>>
  readonly body?: string | Uint8Array<ArrayBuffer>
  /** Total timeout. It includes reading the body, unless the body is streamed. */
  readonly timeoutMs: number
  /** Aborts the request, also while its response is being streamed. */
  readonly stop?: AbortSignal
}

export interface Answered<Body = unknown> {
  readonly kind: 'answered'
  readonly status: number
  readonly headers: Headers
  /**
   * Null if the body was truncated, too late, too long or malformed, or if `readBody` returned null.
   */
  readonly body: Body | null
}

export type Outcome<Body> =
  | Answered<Body>
  /** 'unreachable': the service never got the request. After 'lost' and 'timeout' it may have. */
  | { readonly kind: 'unreachable' | 'lost' | 'timeout' }

/** Chromium's errors for a request that never reached the service. */
const NEVER_SENT =
  /ERR_(INTERNET_DISCONNECTED|NAME_|ADDRESS_|CONNECTION_(REFUSED|TIMED_OUT|FAILED)|PROXY_|TUNNEL_|SSL_|CERT_)/

export const isGoodStatus = (status: number) => status >= 200 && status < 300

/** Size limit of a response, far above any that the service sends. */
const MAX_BYTES = 50_000_000

/** Aborts a response that exceeds the size limit, before it fills the memory. */
function limitSize(response: Response, abort: AbortController): Response {
  let size = 0
  const counted = new TransformStream<Uint8Array, Uint8Array>({
    transform(piece, out) {
      size += piece.length
      if (size <= MAX_BYTES) return out.enqueue(piece)
      // Without an abort, Electron keeps the request open after the stream has failed.
      abort.abort()
      out.error(new Error(`The response is longer than ${MAX_BYTES} bytes`))
    },
  })
  return response.body ? new Response(response.body.pipeThrough(counted), response) : response
}

/**
 * Sends one request and reads its response. Never rejects, and always ends within the timeout.
 * Redirects are refused, as they could send the token to another host. Cookies and the cache are
 * disabled, so that each response belongs to the token's user.
 */
export async function sendRequest<Body>(
  fetch: Fetch,
  { url, timeoutMs, stop, ...call }: Call,
  readBody: (response: Response) => Promise<Body>,
): Promise<Outcome<Body>> {
  if (stop?.aborted) return { kind: 'unreachable' }
  const abort = new AbortController()
  const aborted = new Promise<null>((resolve) => {
    abort.signal.addEventListener('abort', () => resolve(null))
  })
  const unlessAborted = <T>(step: Promise<T>) => Promise.race([step.catch(() => null), aborted])
  let expired = false
  let isSent = true
  const timer = setTimeout(() => {
    expired = true
    abort.abort()
  }, timeoutMs)
  stop?.addEventListener('abort', () => abort.abort())

  try {
    const response = await unlessAborted(
      fetch(url, {
        ...call,
        signal: abort.signal,
        redirect: 'error',
        credentials: 'omit',
        cache: 'no-store',
      }).catch((error: unknown) => {
        isSent = !NEVER_SENT.test(String(error))
        return null
      }),
    )
    if (response === null) return { kind: expired ? 'timeout' : isSent ? 'lost' : 'unreachable' }
    const body = await unlessAborted(readBody(limitSize(response, abort)))
    return { kind: 'answered', status: response.status, headers: response.headers, body }
  } finally {
    clearTimeout(timer)
  }
}
