import { readFileSync } from 'node:fs'
import { writeAtomically } from './atomic_write'

/** A small text file that is always replaced as a whole. */
export interface TextFile {
  /** Null if the file doesn't exist. Throws if it exists but can't be read. */
  readonly read: () => string | null
  /** Throws or rejects if saving fails; the file keeps its old text then. */
  readonly write: (text: string) => void | Promise<void>
}

const isMissing = (error: unknown) =>
  error instanceof Error && 'code' in error && error.code === 'ENOENT'

export const createTextFile = (path: string): TextFile =>
  Object.freeze({
    read() {
      try {
        return readFileSync(path, 'utf8')
      } catch (error) {
        if (isMissing(error)) return null
        throw error
      }
    },
    write: (text: string) => writeAtomically(path, text),
  })
