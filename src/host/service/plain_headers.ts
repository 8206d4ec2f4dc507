import type { HeadersReceivedResponse, Session } from 'electron'

const BEYOND_ASCII = /[^\u0000-\u007f]+/g

/**
 * Hands headers beyond ASCII on percent-encoded, such as the Chinese name of a file. The shell's
 * HTTP client can't copy them as they are, and fails where nobody hears it: the answer never comes.
 */
export function readPlainHeaders({ webRequest }: Pick<Session, 'webRequest'>) {
  webRequest.onHeadersReceived(({ responseHeaders = {} }, answer) => {
    const received = JSON.stringify(responseHeaders)
    const plain = received.replace(BEYOND_ASCII, encodeURIComponent)
    answer(
      plain === received
        ? {}
        : { responseHeaders: JSON.parse(plain) as HeadersReceivedResponse['responseHeaders'] },
    )
  })
}
