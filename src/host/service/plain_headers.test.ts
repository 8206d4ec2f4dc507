/*
 * Feeds made-up responses to the header listener and compares the changes it hands back. The fake
 * session calls the listener as soon as it is registered, so the changes are known when
 * `encodeHeaders` returns.
 */
import type { Session, WebRequest } from 'electron'
import { expect, test } from 'vitest'
import { encodeHeaders } from './plain_headers'

/** The changes that Electron gets back for a response with this status line and headers. */
function changesFor(statusLine: string, responseHeaders: Record<string, string[]>) {
  let changes: unknown
  const onHeadersReceived: WebRequest['onHeadersReceived'] = (handler: unknown) => {
    const listener = handler as (details: object, callback: (response: object) => void) => void
    listener({ statusLine, responseHeaders }, (response) => (changes = response))
  }
  encodeHeaders({ webRequest: { onHeadersReceived } } as Session)
  return changes
}

test('only non-ASCII headers and status lines are percent-encoded', () => {
  expect(changesFor('HTTP/1.1 200 OK', { 'x-name': ['a.csv'] })).toEqual({})
  expect(changesFor('HTTP/1.1 200 OK', { 'x-name': ['日志.csv'] })).toEqual({
    statusLine: 'HTTP/1.1 200 OK',
    responseHeaders: { 'x-name': ['%E6%97%A5%E5%BF%97.csv'] },
  })
  // The header needs no encoding but must still be returned, since Electron ignores a new status
  // line without headers.
  expect(changesFor('HTTP/1.1 503 维护', { 'x-name': ['a.csv'] })).toEqual({
    statusLine: 'HTTP/1.1 503 %E7%BB%B4%E6%8A%A4',
    responseHeaders: { 'x-name': ['a.csv'] },
  })
})
