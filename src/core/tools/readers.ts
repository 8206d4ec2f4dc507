/**
 * Readers for untrusted data, such as responses, stored files and messages from pages. A reader
 * returns the typed value; for a malformed one it returns null or a default.
 */

export type Rec = Readonly<Record<string, unknown>>

/** Whether the value is an object, and neither null nor an array. */
export const isObj = (value: unknown): value is Rec =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const obj = (value: unknown): Rec | null => (isObj(value) ? value : null)

export const str = (value: unknown): string | null => (typeof value === 'string' ? value : null)

/** The string unchanged; null if it is blank. */
export const nonBlank = (value: unknown): string | null =>
  typeof value === 'string' && value.trim() !== '' ? value : null

/**
 * An error message that can be shown to people: one line of at most 200 characters. Null for
 * anything else, such as a stack trace.
 */
export function shortLine(value: unknown): string | null {
  const text = nonBlank(value)?.trim() ?? ''
  return /^.{1,200}$/u.test(text) ? text : null
}

export const num = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? value : null

export const bool = (value: unknown): boolean | null => (typeof value === 'boolean' ? value : null)

/** A number, truncated to an integer. */
export const int = (value: unknown): number | null => {
  const number = num(value)
  return number === null ? null : Math.trunc(number)
}

/** An integer; null for a number with a fraction. */
export const wholeNumber = (value: unknown): number | null =>
  Number.isSafeInteger(value) ? (value as number) : null

/** The id of a record: a positive integer. */
export const idOf = (value: unknown): number | null => {
  const number = wholeNumber(value)
  return number !== null && number > 0 ? number : null
}

/** A non-negative integer. Null for anything else, so that "unknown" is never shown as 0. */
export const countOrNull = (value: unknown): number | null => (value === 0 ? 0 : idOf(value))

/** A count, rounded down; 0 if it is negative, missing or malformed. */
export const count = (value: unknown): number => Math.max(0, Math.floor(num(value) ?? 0))

export const list = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : [])

/** The entries that `read` accepts. Malformed ones are left out. */
export function validEntries<T>(value: unknown, read: (entry: unknown) => T | null): T[] {
  const entries: T[] = []
  for (const raw of list(value)) {
    const entry = read(raw)
    if (entry !== null) entries.push(entry)
  }
  return entries
}

/**
 * The entries that `read` accepts. Null if the value is no array or none of its entries is
 * accepted: a malformed response must not look like an empty list.
 */
export function readable<T>(value: unknown, read: (entry: unknown) => T | null): T[] | null {
  if (!Array.isArray(value)) return null
  const entries = validEntries(value, read)
  return entries.length === 0 && value.length > 0 ? null : entries
}

/** All entries; null if the value is no array or any of its entries is malformed. */
export function allEntries<T>(value: unknown, read: (entry: unknown) => T | null): T[] | null {
  if (!Array.isArray(value)) return null
  const entries = validEntries(value, read)
  return entries.length === value.length ? entries : null
}

/** The records of a response that is an array, or an object with the array in `items`. */
export const itemsOf = (value: unknown): Rec[] | null =>
  allEntries(value, obj) ?? allEntries(obj(value)?.items, obj)

/** Makes a type guard that accepts only these entries. */
export const isOneOf =
  <T>(entries: readonly T[]) =>
  (value: unknown): value is T =>
    entries.some((entry) => entry === value)

/** Looks up a key in a table, ignoring inherited properties such as "constructor". */
export const lookup = <T>(table: Readonly<Record<string, T>>, key: unknown): T | undefined =>
  typeof key === 'string' && Object.hasOwn(table, key) ? table[key] : undefined
