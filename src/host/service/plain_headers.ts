import type { HeadersReceivedResponse, Session } from 'electron'

const NON_ASCII = /[^\u0000-\u007f]+/g

/**
 * Percent-encodes non-ASCII headers and status lines, such as a Chinese file name. Without this,
 * `net.fetch` never settles for such a response. Electron accepts a changed status line only
 * together with headers.
 */
export function encodeHeaders({ webRequest }: Pick<Session, 'webRequest'>) {
  webRequest.onHeadersReceived(({ responseHeaders = {}, statusLine }, callback) => {
    const received = JSON.stringify({ responseHeaders, statusLine })
    const encoded = received.replace(NON_ASCII, encodeURIComponent)
    callback(encoded === received ? {} : (JSON.parse(encoded) as HeadersReceivedResponse))
  })
}
