/** Creates ZIP archives. A file is stored uncompressed, unless it is passed in compressed form. */

export interface ZipFile {
  readonly name: string
  readonly text: string
  /** The same text, compressed as a raw deflate stream. */
  readonly packed?: Uint8Array
}

const CRC_TABLE = Uint32Array.from({ length: 256 }, (_, byte) => {
  let crc = byte
  for (let bit = 0; bit < 8; bit += 1) crc = crc & 1 ? 0xedb88320 ^ (crc >>> 1) : crc >>> 1
  return crc
})

export function crc32(bytes: Uint8Array): number {
  let crc = 0xffffffff
  for (const byte of bytes) crc = (CRC_TABLE[(crc ^ byte) & 0xff] ?? 0) ^ (crc >>> 8)
  return (crc ^ 0xffffffff) >>> 0
}

type Field = readonly [size: 2 | 4, value: number]
const u16 = (value: number): Field => [2, value]
const u32 = (value: number): Field => [4, value]

function bytesOf(fields: readonly Field[]): Uint8Array {
  const view = new DataView(new ArrayBuffer(fields.reduce((sum, [size]) => sum + size, 0)))
  let at = 0
  for (const [size, value] of fields) {
    if (size === 2) view.setUint16(at, value, true)
    else view.setUint32(at, value, true)
    at += size
  }
  return new Uint8Array(view.buffer)
}

function joined(parts: readonly Uint8Array[]) {
  const all = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0))
  let at = 0
  for (const part of parts) {
    all.set(part, at)
    at += part.length
  }
  return all
}

const VERSION = u16(20)
const UTF8_NAMES = u16(0x0800)
const STORED = u16(0)
const DEFLATED = u16(8)
const NONE = u16(0)

/** ZIP archives store local time, with a precision of two seconds. */
const stampOf = (at: Date): readonly Field[] => [
  u16((at.getHours() << 11) | (at.getMinutes() << 5) | (at.getSeconds() >> 1)),
  u16(((at.getFullYear() - 1980) << 9) | ((at.getMonth() + 1) << 5) | at.getDate()),
]

/** Returns the archive. `at` is the modification time of every file. */
export function zipOf(files: readonly ZipFile[], at: Date): Uint8Array<ArrayBuffer> {
  const utf8 = new TextEncoder()
  const stamp = stampOf(at)
  const parts: Uint8Array[] = []
  const directory: Uint8Array[] = []
  let offset = 0

  for (const { name, text, packed } of files) {
    const [nameBytes, plain] = [utf8.encode(name), utf8.encode(text)]
    const data = packed ?? plain
    const commonFields = [
      VERSION,
      UTF8_NAMES,
      packed ? DEFLATED : STORED,
      ...stamp,
      u32(crc32(plain)),
      u32(data.length),
      u32(plain.length),
      u16(nameBytes.length),
      NONE, // extra field
    ]
    const header = bytesOf([u32(0x04034b50), ...commonFields])
    parts.push(header, nameBytes, data)
    directory.push(
      bytesOf([
        u32(0x02014b50),
        VERSION,
        ...commonFields,
        NONE, // comment
        NONE, // disk
        NONE, // internal attributes
        u32(0), // external attributes
        u32(offset),
      ]),
      nameBytes,
    )
    offset += header.length + nameBytes.length + data.length
  }

  const directoryBytes = joined(directory)
  const end = bytesOf([
    u32(0x06054b50),
    NONE, // this disk
    NONE, // the directory's disk
    u16(files.length),
    u16(files.length),
    u32(directoryBytes.length),
    u32(offset),
    NONE, // comment
  ])
  return joined([...parts, directoryBytes, end])
}
