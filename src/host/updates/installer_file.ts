import { digestOfFile } from '../base/file_digest'
import type { Installer } from './payload'

/** Whether a file has the size and checksum of the signed installer. False if it is missing. */
export async function installerBytesMatch(path: string, { size, sha512 }: Installer) {
  const found = await digestOfFile(path, 'sha512', 'base64')
  return found?.size === size && found.digest === sha512
}
