import {
  closeSync,
  fsyncSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'

/** A small text file that is only ever replaced as a whole. */
export interface WholeFile {
  /** Null when there is no such file; throws when it is there and can't be read. */
  readonly read: () => string | null
  /** Throws when the text was not stored; the old one then stands. */
  readonly write: (text: string) => void
}

const isMissing = (error: unknown) =>
  error instanceof Error && 'code' in error && error.code === 'ENOENT'

export function createWholeFile(path: string): WholeFile {
  const draft = `${path}.new`

  function writeDraft(text: string) {
    const file = openSync(draft, 'w')
    try {
      writeFileSync(file, text)
      fsyncSync(file)
    } finally {
      closeSync(file)
    }
  }

  return Object.freeze({
    read() {
      try {
        return readFileSync(path, 'utf8')
      } catch (error) {
        if (isMissing(error)) return null
        throw error
      }
    },
    write(text: string) {
      try {
        writeDraft(text)
        renameSync(draft, path)
      } catch (error) {
        rmSync(draft, { force: true })
        throw error
      }
    },
  })
}
