/** The shell's HTTP client, or anything that behaves like it. */
export type Fetch = (url: string, init: RequestInit) => Promise<Response>

export interface Call {
  readonly url: string
  readonly method: string
  readonly headers: Readonly<Record<string, string>>
  readonly body?: string | Uint8Array<ArrayBuffer>
  /** For the whole exchange, as far as the answer is read in it. */
  readonly timeoutMs: number
  /** Cuts the exchange off, and an answer that is read only later. */
  readonly stop?: AbortSignal
}

export interface Answered<Body = unknown> {
  readonly kind: 'answered'
  readonly status: number
  readonly headers: Headers
  /** Null when it was cut off, came too late or can't be read. */
  readonly body: Body | null
}

export type Outcome<Body> =
  | Answered<Body>
  /** A lost request may have arrived, an unreachable service never heard of it. */
  | { readonly kind: 'unreachable' | 'lost' | 'timeout' }

const NEVER_SENT =
  /ERR_(INTERNET_DISCONNECTED|NAME_|ADDRESS_|CONNECTION_(REFUSED|TIMED_OUT|FAILED)|PROXY_|TUNNEL_|SSL_|CERT_)/

/** Whether the other side did what it was asked. */
export const isGoodStatus = (status: number) => status >= 200 && status < 300

/** No answer of the service is longer. */
const MOST_BYTES = 50_000_000

/** Breaks off an answer that goes on and on, before it fills the memory. */
function bounded(response: Response, abort: AbortController): Response {
  let size = 0
  const counted = new TransformStream<Uint8Array, Uint8Array>({
    transform(piece, out) {
      size += piece.length
      if (size <= MOST_BYTES) return out.enqueue(piece)
      // The shell keeps a request open whose answer is only given up.
      abort.abort()
      out.error(new Error(`The answer is longer than ${MOST_BYTES} bytes`))
    },
  })
  return response.body ? new Response(response.body.pipeThrough(counted), response) : response
}

/**
 * One request and its answer. It always ends, and never throws. Redirects are refused, since
 * they would carry a token to wherever they point; cookies and the cache stay out of it, so that
 * the token alone says who asks.
 */
export async function exchange<Body>(
  fetch: Fetch,
  { url, timeoutMs, stop, ...call }: Call,
  readBody: (response: Response) => Promise<Body>,
): Promise<Outcome<Body>> {
  const abort = new AbortController()
  const over = new Promise<null>((resolve) => {
    abort.signal.addEventListener('abort', () => resolve(null))
  })
  const inTime = <T>(step: Promise<T>) => Promise.race([step.catch(() => null), over])
  let expired = false
  let isSent = true
  const timer = setTimeout(() => {
    expired = true
    abort.abort()
  }, timeoutMs)
  stop?.addEventListener('abort', () => abort.abort())

  try {
    const response = await inTime(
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
    const body = await inTime(readBody(bounded(response, abort)))
    return { kind: 'answered', status: response.status, headers: response.headers, body }
  } finally {
    clearTimeout(timer)
  }
}
