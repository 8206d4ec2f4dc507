/** Unpacks compressed texts piece by piece, without blocking the page. */
import { packedBytes } from './zip_entries'
import type { ZipEntry } from './zip_entries'

type Bytes = Uint8Array<ArrayBuffer>

/** Limit of the unpacked size, against zip bombs. Order files are far smaller. */
const UNPACKED_MAX = 256 * 1024 * 1024
/** Bytes per piece. Small, as the browser unpacks a whole piece even if little of it is read. */
const PIECE = 16 * 1024
/** The longest time that unpacking may block the page, in milliseconds. */
const STRETCH_MS = 8

/** Streams the bytes in pieces, each on demand, and stops once `isOver` is true. */
function piecesOf(bytes: Bytes, isOver: () => boolean): ReadableStream<Bytes> {
  let at = 0
  return new ReadableStream<Bytes>(
    {
      pull(stream) {
        if (isOver()) return
        if (at >= bytes.length) return stream.close()
        stream.enqueue(bytes.subarray(at, at + PIECE))
        at += PIECE
      },
    },
    { highWaterMark: 0 },
  )
}

/** Returns a function that unpacks files of one archive. `most` limits their unpacked size. */
export function createUnpacking(bytes: Bytes, most = UNPACKED_MAX) {
  let unpacked = 0
  let since = performance.now()

  async function yieldToPage() {
    if (performance.now() - since < STRETCH_MS) return
    await new Promise((goOn) => setTimeout(goOn))
    since = performance.now()
  }

  /** Yields the text of an entry in pieces. Leaving the loop early stops the unpacking. */
  return async function* texts(entry: ZipEntry): AsyncGenerator<string> {
    let isOver = false
    const packed = piecesOf(packedBytes(bytes, entry), () => isOver)
    const plain =
      entry.method === 0 ? packed : packed.pipeThrough(new DecompressionStream('deflate-raw'))
    const utf8 = new TextDecoder()
    try {
      // Without `preventCancel`, Node.js reports an error for a piece that arrives after the end.
      for await (const piece of plain.values({ preventCancel: true })) {
        unpacked += piece.length
        if (unpacked > most) throw new RangeError('the unpacked workbook is too large')
        yield utf8.decode(piece, { stream: true })
        await yieldToPage()
      }
    } finally {
      isOver = true
    }
  }
}
