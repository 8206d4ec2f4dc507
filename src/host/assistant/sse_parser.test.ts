import { expect, test } from 'vitest'
import { createSseParser, MAX_FRAME_CHARS } from './sse_parser'

/** Parses a stream that arrives in these pieces. */
function read(pieces: readonly string[], limit?: number) {
  const parser = createSseParser(limit)
  const pushed = pieces.map(parser.push)
  const frames = [...pushed.flatMap(({ frames }) => frames), ...parser.flush()]
  return {
    events: frames.map(({ name, data }) => [name, data]),
    overflow: pushed.some(({ overflow }) => overflow),
  }
}

test.each([
  [
    'both kinds of line breaks',
    'event: a\r\ndata: 1\r\n\r\nevent: b\ndata: 2\n\n',
    ['a', 1],
    ['b', 2],
  ],
  ['comments only', ': still there\n\n:\r\n\r\n'],
  [
    'events without data or with invalid JSON',
    'event: a\n\nevent: a\ndata: {\n\ndata:3\n\n',
    ['message', 3],
  ],
  [
    'data on two lines',
    'event: a\ndata: {"b":\n: why not\ndata: "中文 🛒"}\n\n',
    ['a', { b: '中文 🛒' }],
  ],
  ['extra blank lines', '\n\n\ndata: 1\n\n\n\n\ndata: 2\n\n', ['message', 1], ['message', 2]],
  [
    'an event with two names, of which the last one counts',
    'event: a\nid: 7\nevent:  b \ndata: 1\n\n',
    ['b', 1],
  ],
  ['no blank line at the end', 'event: done\r\ndata: {}\r', ['done', {}]],
])('the events are the same however the stream is split: %s', (_, text, ...events) => {
  expect(read([text]).events).toEqual(events)
  expect(read(text.split('')).events).toEqual(events)
  for (let cut = 1; cut < text.length; cut += 1)
    expect(read([text.slice(0, cut), text.slice(cut)]).events, `cut at ${cut}`).toEqual(events)
})

test.each([1, 7, 40])(
  'in pieces of %i characters, an event of the maximum length is parsed and a longer event refused',
  (size) => {
    const streamOf = (text: string) => text.match(new RegExp(`[^]{1,${size}}`, 'g')) ?? []
    const event = 'data: "12345"'
    for (const end of ['\n\n', '\r\n\r\n']) {
      const stream = streamOf(`data: 1${end}${event}${end}data: 2${end}`)
      const fits = read(stream, event.length)
      expect(fits.events.map(([, data]) => data)).toEqual([1, '12345', 2])
      expect(fits.overflow).toBe(false)
      expect(read(stream, event.length - 1)).toEqual({ events: [['message', 1]], overflow: true })
    }
  },
)

test('an event of a million characters is parsed from tiny pieces before the test times out', () => {
  const long = 'x'.repeat(MAX_FRAME_CHARS - 'data: ""'.length)
  const { events } = read(`data: "${long}"\n\n`.match(/[^]{1,10}/g) ?? [])
  expect(events[0]?.[1] === long).toBe(true)
})
