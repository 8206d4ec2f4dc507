import { rename, rm, writeFile } from 'node:fs/promises'
import { retryWhileLocked } from './locked_file'

/**
 * Replaces a file atomically: even after a crash it has either the old or the new content.
 * Rejects if the old content was kept. Only the file's owner can read it.
 */
export async function writeAtomically(path: string, content: string | Uint8Array): Promise<void> {
  const draft = `${path}.new`
  try {
    await retryWhileLocked(() => writeFile(draft, content, { mode: 0o600, flush: true }))
    await retryWhileLocked(() => rename(draft, path))
  } catch (error) {
    await rm(draft, { force: true }).catch(() => undefined)
    throw error
  }
}
