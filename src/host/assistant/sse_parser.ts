/** Cuts the text of an event stream into its events, while it arrives in pieces of any size. */

/** One event, its data parsed. */
export interface SseFrame {
  readonly name: string
  readonly data: unknown
}

/** Characters of one event; what is longer is no answer of ours. */
export const MAX_FRAME_CHARS = 1_000_000

/** Null for comments, and for whatever carries no readable data. */
function parseFrame(text: string): SseFrame | null {
  let name = 'message'
  const data: string[] = []
  for (const line of text.split('\n')) {
    if (line.startsWith('event:')) name = line.slice(6).trim()
    else if (line.startsWith('data:')) data.push(line.slice(5).replace(/^ /, ''))
  }
  if (data.length === 0) return null
  try {
    return { name, data: JSON.parse(data.join('\n')) as unknown }
  } catch {
    return null
  }
}

export function createSseParser(limit = MAX_FRAME_CHARS) {
  // The event that has begun. It is only added to, as looking into it would copy it each time;
  // its last two characters stay apart, for the next piece may make a line's end of them.
  let begun = ''
  let last = ''
  let broken = false

  const take = (text: string) => {
    const frame = parseFrame(begun + text)
    begun = ''
    return frame === null ? [] : [frame]
  }

  return Object.freeze({
    /** The events that end in this piece. An overflow is for good. */
    push(text: string): { readonly frames: readonly SseFrame[]; readonly overflow: boolean } {
      const frames: SseFrame[] = []
      if (broken) return { frames, overflow: true }
      const ended = (last + text).replaceAll('\r\n', '\n').split('\n\n')
      const rest = ended.pop() ?? ''
      for (const end of ended) {
        broken = begun.length + end.length > limit
        if (broken) break
        frames.push(...take(end))
      }
      last = rest.slice(-2)
      begun += rest.slice(0, -2)
      // A line's end may belong to the blank line behind the event, and doesn't count yet.
      if (begun.length + last.replace(/[\r\n]+$/, '').length > limit) broken = true
      if (broken) begun = last = ''
      return { frames, overflow: broken }
    },

    /** The last event, when the stream ended without a blank line behind it. */
    flush: (): readonly SseFrame[] => take(last),
  })
}
