import { rename, rm, writeFile } from 'node:fs/promises'
import { retryWhileLocked } from './locked_file'

/**
 * Replaces a file atomically: even after a crash it has either the old or the new content.
 * Rejects if writing fails; the old content is kept then. Outside Windows, only the
 * file's owner may read it.
 */
export async function writeAtomically(path: string, content: string | Uint8Array): Promise<void> {
  const tempPath = `${path}.new`
  try {
    await retryWhileLocked(() => writeFile(tempPath, content, { mode: 0o600, flush: true }))
    await retryWhileLocked(() => rename(tempPath, path))
  } catch (error) {
    await rm(tempPath, { force: true }).catch(() => undefined)
    throw error
  }
}
