/** A file in a zip archive: compression method, compressed size and the offset of its header. */
export interface ZipEntry {
  readonly method: number
  readonly size: number
  readonly at: number
}

const END = 0x06054b50
const LISTED = 0x02014b50
const END_LENGTH = 22
const LISTED_LENGTH = 46
const HEADER_LENGTH = 30

/** Reads 2 bytes as a little-endian number. Bytes past the end count as 0. */
const u16 = (bytes: Uint8Array, at: number) => (bytes[at] ?? 0) + (bytes[at + 1] ?? 0) * 256
/** Reads 4 bytes as a little-endian number. Bytes past the end count as 0. */
const u32 = (bytes: Uint8Array, at: number) => u16(bytes, at) + u16(bytes, at + 2) * 65_536

/** The offset of the record that ends a zip archive; -1 if there is none. */
function endOf(bytes: Uint8Array): number {
  let at = bytes.length - END_LENGTH + 1
  do {
    at = at > 0 ? bytes.lastIndexOf(END & 0xff, at - 1) : -1
  } while (at >= 0 && u32(bytes, at) !== END)
  return at
}

/** The files of an archive by name; null if it is damaged or isn't an archive. */
export function zipEntries(bytes: Uint8Array): ReadonlyMap<string, ZipEntry> | null {
  const end = endOf(bytes)
  if (end < 0) return null
  const utf8 = new TextDecoder()
  const entries = new Map<string, ZipEntry>()
  let at = u32(bytes, end + 16)
  for (let left = u16(bytes, end + 10); left > 0; left -= 1) {
    if (at + LISTED_LENGTH > bytes.length || u32(bytes, at) !== LISTED) return null
    const [name = 0, extra = 0, comment = 0] = [28, 30, 32].map((place) => u16(bytes, at + place))
    entries.set(utf8.decode(bytes.subarray(at + LISTED_LENGTH, at + LISTED_LENGTH + name)), {
      method: u16(bytes, at + 10),
      size: u32(bytes, at + 20),
      at: u32(bytes, at + 42),
    })
    at += LISTED_LENGTH + name + extra + comment
  }
  return entries
}

/** The compressed bytes of a file. */
export function packedBytes<Bytes extends Uint8Array>(bytes: Bytes, { at, size }: ZipEntry) {
  const start = at + HEADER_LENGTH + u16(bytes, at + 26) + u16(bytes, at + 28)
  return bytes.subarray(start, start + size) as Bytes
}
