/** Parses server-sent events (SSE) from text that arrives in pieces of any size. */

/** One event, with its data parsed from JSON. */
export interface SseFrame {
  readonly name: string
  readonly data: unknown
}

/** Maximum number of characters in one event. Valid answers stay below it. */
export const MAX_FRAME_CHARS = 1_000_000

/** Null for comments, and for events without valid JSON data. */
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
  /** The unfinished event without its last two characters. */
  let begun = ''
  /**
   * The last two characters of the unfinished event. Only these are searched again, together with
   * the next piece, for the blank line that ends the event.
   */
  let last = ''
  let overflowed = false

  const take = (text: string) => {
    const frame = parseFrame(begun + text)
    begun = ''
    return frame === null ? [] : [frame]
  }

  return Object.freeze({
    /** Returns the events that end in this piece. After an overflow all input is ignored. */
    push(text: string): { readonly frames: readonly SseFrame[]; readonly overflow: boolean } {
      const frames: SseFrame[] = []
      if (overflowed) return { frames, overflow: true }
      const ended = (last + text).replaceAll('\r\n', '\n').split('\n\n')
      const rest = ended.pop() ?? ''
      for (const end of ended) {
        overflowed = begun.length + end.length > limit
        if (overflowed) break
        frames.push(...take(end))
      }
      last = rest.slice(-2)
      begun += rest.slice(0, -2)
      // Line breaks at the end don't count yet: they may belong to the blank line after the event.
      if (begun.length + last.replace(/[\r\n]+$/, '').length > limit) overflowed = true
      if (overflowed) begun = last = ''
      return { frames, overflow: overflowed }
    },

    /** Returns the last event if the stream ended without a blank line after it. */
    flush: (): readonly SseFrame[] => take(last),
  })
}
