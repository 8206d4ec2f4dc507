import { digestOfFile } from '../base/file_digest'
import type { Installer } from './payload'

/** Whether a file is the signed installer, byte for byte. A missing one is not. */
export async function installerBytesMatch(path: string, { size, sha512 }: Installer) {
  const found = await digestOfFile(path, 'sha512', 'base64')
  return found?.size === size && found.digest === sha512
}
