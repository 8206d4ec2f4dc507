import type { Session, WebRequest } from 'electron'
import { expect, test } from 'vitest'
import { readPlainHeaders } from './plain_headers'

/** The changes that Electron gets back for a response with this status line and headers. */
function toldOf(statusLine: string, responseHeaders: Record<string, string[]>) {
  let told: unknown
  const onHeadersReceived: WebRequest['onHeadersReceived'] = (hear: unknown) => {
    const listener = hear as (details: object, answer: (response: object) => void) => void
    listener({ statusLine, responseHeaders }, (response) => (told = response))
  }
  readPlainHeaders({ webRequest: { onHeadersReceived } } as Session)
  return told
}

test('only non-ASCII headers and status lines are percent-encoded', () => {
  expect(toldOf('HTTP/1.1 200 OK', { 'x-name': ['a.csv'] })).toEqual({})
  expect(toldOf('HTTP/1.1 200 OK', { 'x-name': ['日志.csv'] })).toEqual({
    statusLine: 'HTTP/1.1 200 OK',
    responseHeaders: { 'x-name': ['%E6%97%A5%E5%BF%97.csv'] },
  })
  expect(toldOf('HTTP/1.1 503 维护', { 'x-name': ['a.csv'] })).toEqual({
    statusLine: 'HTTP/1.1 503 %E7%BB%B4%E6%8A%A4',
    responseHeaders: { 'x-name': ['a.csv'] },
  })
})
