/**
 * Readers for everything that comes from outside: the service, files, pages.
 * Each one looks at a single value and gives it back typed, or says that it is not there.
 */

export type Rec = Readonly<Record<string, unknown>>

/** A record: neither null nor a list. */
export const isObj = (value: unknown): value is Rec =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const obj = (value: unknown): Rec | null => (isObj(value) ? value : null)

export const str = (value: unknown): string | null => (typeof value === 'string' ? value : null)

/** A text that is more than blanks, as it stands. */
export const nonBlank = (value: unknown): string | null =>
  typeof value === 'string' && value.trim() !== '' ? value : null

/** One short line, as it is said to people; what is longer, such as a traceback, is meant for nobody. */
export function shortLine(value: unknown): string | null {
  const text = nonBlank(value)?.trim() ?? ''
  return /^.{1,200}$/u.test(text) ? text : null
}

export const num = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? value : null

/** A plain yes or no. */
export const bool = (value: unknown): boolean | null => (typeof value === 'boolean' ? value : null)

/** A finite number without its fraction. */
export const int = (value: unknown): number | null => {
  const number = num(value)
  return number === null ? null : Math.trunc(number)
}

/** A number that is whole already. */
export const wholeNumber = (value: unknown): number | null =>
  Number.isSafeInteger(value) ? (value as number) : null

/** The number of a stored thing: whole and positive. */
export const idOf = (value: unknown): number | null => {
  const number = wholeNumber(value)
  return number !== null && number > 0 ? number : null
}

/** A count that may be missing; a missing one is never taken for none. */
export const countOrNull = (value: unknown): number | null => (value === 0 ? 0 : idOf(value))

/** How many: a number that is not negative, rounded down; anything else counts as none. */
export const count = (value: unknown): number => Math.max(0, Math.floor(num(value) ?? 0))

export const list = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : [])

/** The entries that can be read; the others are left out. */
export function validEntries<T>(value: unknown, read: (entry: unknown) => T | null): T[] {
  const entries: T[] = []
  for (const raw of list(value)) {
    const entry = read(raw)
    if (entry !== null) entries.push(entry)
  }
  return entries
}

/**
 * The entries that can be read, or null when that would be wrong: the value is no list, or nothing
 * can be read of what it holds.
 */
export function readable<T>(value: unknown, read: (entry: unknown) => T | null): T[] | null {
  if (!Array.isArray(value)) return null
  const entries = validEntries(value, read)
  return entries.length === 0 && value.length > 0 ? null : entries
}

/** Every entry, or null when the value is no list or one entry can't be read. */
export function allEntries<T>(value: unknown, read: (entry: unknown) => T | null): T[] | null {
  if (!Array.isArray(value)) return null
  const entries = validEntries(value, read)
  return entries.length === value.length ? entries : null
}

/** The records of an answer that is a list of records, or holds one as its items. */
export const itemsOf = (value: unknown): Rec[] | null =>
  allEntries(value, obj) ?? allEntries(obj(value)?.items, obj)

/** A test for the entries of a list. */
export const isOneOf =
  <T>(entries: readonly T[]) =>
  (value: unknown): value is T =>
    entries.some((entry) => entry === value)

/** A table's own entry: a key from outside such as "constructor" finds nothing. */
export const lookup = <T>(table: Readonly<Record<string, T>>, key: unknown): T | undefined =>
  typeof key === 'string' && Object.hasOwn(table, key) ? table[key] : undefined
