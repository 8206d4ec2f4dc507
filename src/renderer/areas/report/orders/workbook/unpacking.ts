/** Reads packed texts piece by piece, while the page goes on with everything else. */
import { packedBytes } from './zip_entries'
import type { ZipEntry } from './zip_entries'

type Bytes = Uint8Array<ArrayBuffer>

/** No order file holds more; one that does is made to fill the memory. */
const UNPACKED_MAX = 256 * 1024 * 1024
/** What is handed to the unpacking is unpacked to its end, however little is read of it. */
const PIECE = 16 * 1024
/** So long the page may stand still, in milliseconds. */
const STRETCH_MS = 8

/** Gives the bytes piece by piece, each once it is asked for, and none while `isOver`. */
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

/** Unpacks the files of one archive. All of them together may hold so much. */
export function createUnpacking(bytes: Bytes, most = UNPACKED_MAX) {
  let unpacked = 0
  let since = performance.now()

  async function giveWay() {
    if (performance.now() - since < STRETCH_MS) return
    await new Promise((goOn) => setTimeout(goOn))
    since = performance.now()
  }

  /** Leaving the loop over the texts early ends the unpacking too. */
  return async function* texts(entry: ZipEntry): AsyncGenerator<string> {
    let isOver = false
    const packed = piecesOf(packedBytes(bytes, entry), () => isOver)
    const plain =
      entry.method === 0 ? packed : packed.pipeThrough(new DecompressionStream('deflate-raw'))
    const utf8 = new TextDecoder()
    try {
      // A cancelled stream still gets what it was handed, which Node.js takes for a fault.
      for await (const piece of plain.values({ preventCancel: true })) {
        unpacked += piece.length
        if (unpacked > most) throw new RangeError('the workbook unpacks to too much')
        yield utf8.decode(piece, { stream: true })
        await giveWay()
      }
    } finally {
      isOver = true
    }
  }
}
