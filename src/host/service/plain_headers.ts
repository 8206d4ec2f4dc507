import type { HeadersReceivedResponse, Session } from 'electron'

const BEYOND_ASCII = /[^\u0000-\u007f]+/g

/**
 * Percent-encodes non-ASCII headers and status lines, such as a Chinese file name. Without this,
 * `net.fetch` never settles for such a response. Electron accepts a changed status line only
 * together with headers.
 */
export function readPlainHeaders({ webRequest }: Pick<Session, 'webRequest'>) {
  webRequest.onHeadersReceived(({ responseHeaders = {}, statusLine }, answer) => {
    const received = JSON.stringify({ responseHeaders, statusLine })
    const plain = received.replace(BEYOND_ASCII, encodeURIComponent)
    answer(plain === received ? {} : (JSON.parse(plain) as HeadersReceivedResponse))
  })
}
