import { rename, rm, writeFile } from 'node:fs/promises'
import { retryWhileLocked } from './locked_file'

/**
 * Writes a file that only its owner can read. Whoever reads it meets the old content or the
 * new one, never a part, also after a power cut. Rejects when the old one still stands.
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
