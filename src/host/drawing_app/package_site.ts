import { nonBlank, isObj, str, wholeNumber } from '../../core/tools/readers'

/**
 * Requests to the drawing application's site: the description of the current package, and the
 * package itself.
 */

const CLIENT_INFO_PATH = '/api/passport/client-info'
const CLIENT_DOWNLOAD_PATH = '/api/batch/client'
const INSTALLER_NAME = /^Pixora-批量生图客户端-V(\d+(?:\.\d+){0,3})\.exe$/
const SHA256 = /^[0-9a-f]{64}$/
const INSTALLER_MAX_BYTES = 200 * 1024 * 1024
const INFO_MAX_BYTES = 64 * 1024
const MAX_REDIRECTS = 3

const MSG_INFO_FAILED = '暂时取不到 Pixora 澜图工坊客户端安装包信息，请稍后再试或联系管理员'
const MSG_BAD_REDIRECT = '下载地址不在允许范围内，已停止下载'
export const MSG_NETWORK = '下载失败，请检查网络后重试'

/** An error whose message is shown to the user. `retryable` if another attempt may help. */
export class DownloadError extends Error {
  readonly retryable: boolean

  constructor(message: string, retryable = false) {
    super(message)
    this.retryable = retryable
  }
}

export interface SiteResponse {
  readonly status: number
  /** For a redirect, only `location` is known. */
  readonly header: (name: string) => string | null
  readonly body: AsyncIterable<Uint8Array>
  /** Closes the connection, whether the body has been read or not. */
  readonly cancel: () => void
}

/** Sends a request without cookies, and without following redirects. `stop` aborts it. */
export type SiteGet = (url: string, stop: AbortSignal) => Promise<SiteResponse>

export interface Site {
  /** Without a slash at the end. */
  readonly base: string
  readonly get: SiteGet
}

export interface PixoraClientInfo {
  readonly version: string
  readonly fileName: string
  readonly size: number
  /** In lower-case hex digits. */
  readonly sha256: string
}

export function parseClientInfo(raw: unknown): PixoraClientInfo | null {
  if (!isObj(raw) || raw.downloadPath !== CLIENT_DOWNLOAD_PATH) return null
  const fileName = str(raw.fileName)
  const version = INSTALLER_NAME.exec(fileName ?? '')?.[1]
  const size = wholeNumber(raw.size) ?? 0
  const sha256 = str(raw.sha256)
  if (fileName === null || version === undefined || raw.version !== version) return null
  if (size < 1 || size > INSTALLER_MAX_BYTES) return null
  return sha256 !== null && SHA256.test(sha256) ? { version, fileName, size, sha256 } : null
}

/** Yields the pieces of a body. Throws when `stop` is aborted, even if the site sends nothing. */
export async function* piecesOf({ body, cancel }: SiteResponse, stop: AbortSignal) {
  const stopped = new Promise<never>((_, reject) => {
    stop.addEventListener('abort', () => reject(new Error('stopped')))
  })
  stopped.catch(() => undefined)
  const pieces = body[Symbol.asyncIterator]()
  try {
    for (;;) {
      stop.throwIfAborted()
      const piece = await Promise.race([pieces.next(), stopped])
      if (piece.done) return
      yield piece.value
    }
  } finally {
    cancel()
  }
}

/** Makes a rejection handler that throws a retryable error with this message. */
const orFail = (message: string) => () => {
  throw new DownloadError(message, true)
}

async function readInfo(response: SiteResponse, stop: AbortSignal): Promise<unknown> {
  const pieces: Uint8Array[] = []
  let size = 0
  for await (const piece of piecesOf(response, stop)) {
    size += piece.length
    if (size > INFO_MAX_BYTES) throw new DownloadError(MSG_INFO_FAILED)
    pieces.push(piece)
  }
  return JSON.parse(Buffer.concat(pieces).toString('utf8'))
}

/** Loads the description of the current package. */
export async function fetchClientInfo({ base, get }: Site, stop: AbortSignal) {
  const response = await get(base + CLIENT_INFO_PATH, stop).catch(orFail(MSG_INFO_FAILED))
  if (response.status !== 200) {
    response.cancel()
    throw new DownloadError(MSG_INFO_FAILED, response.status >= 500)
  }
  const raw = await readInfo(response, stop).catch((error: unknown) => {
    throw error instanceof DownloadError ? error : new DownloadError(MSG_INFO_FAILED, true)
  })
  const info = parseClientInfo(raw)
  if (info === null) throw new DownloadError(MSG_INFO_FAILED)
  return info
}

const isLoopback = ({ protocol, hostname }: URL) => protocol === 'http:' && hostname === '127.0.0.1'

const hopAllowed = (url: URL, base: URL) =>
  url.username === '' &&
  url.password === '' &&
  (url.protocol === 'https:' || (isLoopback(base) && isLoopback(url)))

/**
 * Requests the package and follows redirects. The site may redirect to another host, but that host
 * may not redirect any further.
 */
export async function openDownload({ base, get }: Site, stop: AbortSignal): Promise<SiteResponse> {
  const site = new URL(base)
  let url = new URL(base + CLIENT_DOWNLOAD_PATH)
  for (let hop = 0; ; hop += 1) {
    if (!hopAllowed(url, site)) throw new DownloadError(MSG_BAD_REDIRECT)
    const response = await get(url.href, stop).catch(orFail(MSG_NETWORK))
    const { status } = response
    if (status === 200) return response
    response.cancel()
    const target = status >= 300 && status < 400 ? nonBlank(response.header('location')) : null
    if (target === null) throw new DownloadError(MSG_NETWORK, status >= 500 || status === 429)
    const mayLead = url.origin === site.origin && hop < MAX_REDIRECTS
    if (!mayLead || !URL.canParse(target, url)) throw new DownloadError(MSG_BAD_REDIRECT)
    url = new URL(target, url)
  }
}
