/** The number of errors logged in one run is limited, so that they can't fill the disk. */
const MAX_ERRORS = 100
/** Longer errors are truncated. */
const MAX_LENGTH = 4000

/**
 * Text that may contain a token: the rest of a line from a double quote on, URL queries, and long
 * words with digits.
 */
const SECRET = /".*|\?\S*|(?=[\w-]*\d)[\w-]{16,}/g

/** Makes a function that logs each error once, on one line and without secrets. It never throws. */
export function createErrorLog(write: (line: string) => void) {
  const logged = new Set<string>()

  return (error: unknown) => {
    try {
      const text = String((error instanceof Error && error.stack) || error)
      const line = text.slice(0, MAX_LENGTH).replaceAll(SECRET, '…').replaceAll(/\s+/g, ' ')
      if (logged.has(line) || logged.size === MAX_ERRORS) return
      logged.add(line)
      write(`没有处理的错误：${line}`)
    } catch {
      // An error in the error log can't be reported anywhere.
    }
  }
}
