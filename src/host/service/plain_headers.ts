import type { HeadersReceivedResponse, Session } from 'electron'

const BEYOND_ASCII = /[^\u0000-\u007f]+/g

/**
 * Hands headers and status lines beyond ASCII on percent-encoded, such as the Chinese name of a file.
 * The shell's HTTP client can't copy them as they are, and fails where nobody hears it: the answer
 * never comes. It takes another status line only together with headers.
 */
export function readPlainHeaders({ webRequest }: Pick<Session, 'webRequest'>) {
  webRequest.onHeadersReceived(({ responseHeaders = {}, statusLine }, answer) => {
    const received = JSON.stringify({ responseHeaders, statusLine })
    const plain = received.replace(BEYOND_ASCII, encodeURIComponent)
    answer(plain === received ? {} : (JSON.parse(plain) as HeadersReceivedResponse))
  })
}
