/** More in one run tell nothing new, and would fill the disk. */
const MOST = 100
const LONGEST = 4000

/** May be a token: what an error quotes, the query of an address, and long words with figures in them. */
const SECRET = /".*|\?\S*|(?=[\w-]*\d)[\w-]{16,}/g

/** Tells of what nobody has caught: each fault once, in one line, and without ever throwing itself. */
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
      // There is nobody else to tell.
    }
  }
}
