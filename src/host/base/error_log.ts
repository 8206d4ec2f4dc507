/** Limits the errors logged in one run, so that they can't fill the disk. */
const MOST = 100
const LONGEST = 4000

/** Matches text that may contain a token: quotes, URL queries, and long words with digits. */
const SECRET = /".*|\?\S*|(?=[\w-]*\d)[\w-]{16,}/g

/** Logs uncaught errors: each one once, on one line, without secrets. Never throws. */
export function createErrorLog(tell: (line: string) => void) {
  const told = new Set<string>()

  return (error: unknown) => {
    try {
      const text = String((error instanceof Error && error.stack) || error)
      const line = text.slice(0, LONGEST).replaceAll(SECRET, '…').replaceAll(/\s+/g, ' ')
      if (told.has(line) || told.size === MOST) return
      told.add(line)
      tell(`没有处理的错误：${line}`)
    } catch {
      // An error in the error log can't be reported anywhere.
    }
  }
}
