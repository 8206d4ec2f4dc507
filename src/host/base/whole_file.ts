import { readFileSync } from 'node:fs'
import { replaceFile } from './replace_file'

/** A small text file that is only ever replaced as a whole. */
export interface WholeFile {
  /** Null when there is no such file; throws when it is there and can't be read. */
  readonly read: () => string | null
  /** Fails when the text was not stored; the old one then stands. */
  readonly write: (text: string) => void | Promise<void>
}

const isMissing = (error: unknown) =>
  error instanceof Error && 'code' in error && error.code === 'ENOENT'

export const createWholeFile = (path: string): WholeFile =>
  Object.freeze({
    read() {
      try {
        return readFileSync(path, 'utf8')
      } catch (error) {
        if (isMissing(error)) return null
        throw error
      }
    },
    write: (text: string) => replaceFile(path, text),
  })
