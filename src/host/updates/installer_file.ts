import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import type { Installer } from './payload'

/** Whether a file is the signed installer, byte for byte. A missing one is not. */
export async function installerBytesMatch(path: string, { size, sha512 }: Installer) {
  const digest = createHash('sha512')
  let length = 0
  try {
    for await (const chunk of createReadStream(path)) {
      digest.update(chunk as Buffer)
      length += (chunk as Buffer).length
    }
  } catch {
    return false
  }
  return length === size && digest.digest('base64') === sha512
}
