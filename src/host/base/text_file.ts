import { readFileSync } from 'node:fs'
import { writeAtomically } from './atomic_write'

/** A small text file that is only ever replaced as a whole. */
export interface TextFile {
  /** Null when there is no such file; throws when it is there and can't be read. */
  readonly read: () => string | null
  /** Fails when the text was not stored; the old one then stands. */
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
