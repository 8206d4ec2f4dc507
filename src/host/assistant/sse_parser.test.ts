import { expect, test } from 'vitest'
import { createSseParser, MAX_FRAME_CHARS } from './sse_parser'

/** Everything that a stream in such pieces tells. */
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
    'ends of lines of both kinds',
    'event: a\r\ndata: 1\r\n\r\nevent: b\ndata: 2\n\n',
    ['a', 1],
    ['b', 2],
  ],
  ['comments alone', ': still there\n\n:\r\n\r\n'],
  [
    'no data, no JSON, and then an event',
    'event: a\n\nevent: a\ndata: {\n\ndata:3\n\n',
    ['message', 3],
  ],
  [
    'data in two lines',
    'event: a\ndata: {"b":\n: why not\ndata: "中文 🛒"}\n\n',
    ['a', { b: '中文 🛒' }],
  ],
  [
    'more blank lines than needed',
    '\n\n\ndata: 1\n\n\n\n\ndata: 2\n\n',
    ['message', 1],
    ['message', 2],
  ],
  ['the last name of several', 'event: a\nid: 7\nevent:  b \ndata: 1\n\n', ['b', 1]],
  ['no blank line at the end', 'event: done\r\ndata: {}\r', ['done', {}]],
])('%s: the same however the stream is cut', (_, text, ...events) => {
  expect(read([text]).events).toEqual(events)
  expect(read(text.split('')).events).toEqual(events)
  for (let cut = 1; cut < text.length; cut += 1)
    expect(read([text.slice(0, cut), text.slice(cut)]).events, `cut at ${cut}`).toEqual(events)
})

test.each([1, 7, 40])('an event may be so long and no longer, in pieces of %i', (size) => {
  const streamOf = (text: string) => text.match(new RegExp(`[^]{1,${size}}`, 'g')) ?? []
  const event = 'data: "12345"'
  for (const end of ['\n\n', '\r\n\r\n']) {
    const stream = streamOf(`data: 1${end}${event}${end}data: 2${end}`)
    const fits = read(stream, event.length)
    expect(fits.events.map(([, data]) => data)).toEqual([1, '12345', 2])
    expect(fits.overflow).toBe(false)
    expect(read(stream, event.length - 1)).toEqual({ events: [['message', 1]], overflow: true })
  }
})

test('the longest event doesn’t take longer for coming in tiny pieces', () => {
  const long = 'x'.repeat(MAX_FRAME_CHARS - 'data: ""'.length)
  const { events } = read(`data: "${long}"\n\n`.match(/[^]{1,10}/g) ?? [])
  expect(events[0]?.[1] === long).toBe(true)
})
