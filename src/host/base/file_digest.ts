import { createHash } from 'node:crypto'
import type { BinaryToTextEncoding } from 'node:crypto'
import { createReadStream } from 'node:fs'

export interface FileDigest {
  readonly size: number
  readonly digest: string
}

/** Size and hash of a file, read as a stream. Null if the file can't be read. */
export async function digestOfFile(
  path: string,
  algorithm: 'sha256' | 'sha512',
  encoding: BinaryToTextEncoding,
): Promise<FileDigest | null> {
  const hash = createHash(algorithm)
  let size = 0
  try {
    for await (const chunk of createReadStream(path) as AsyncIterable<Buffer>) {
      hash.update(chunk)
      size += chunk.length
    }
  } catch {
    return null
  }
  return { size, digest: hash.digest(encoding) }
}
