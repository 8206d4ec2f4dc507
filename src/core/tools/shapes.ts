/**
 * Schemas for records of the service: each field is listed with the reader of its value. The field
 * `dueDate` is read from `due_date`, as the service names it.
 */
import { isObj, readable } from './readers'

export interface Reader<T = unknown> {
  (value: unknown): T
  /** The service's name of the field, if it isn't the snake_case form of the client's name. */
  readonly wire?: string
}
type Fields = Readonly<Record<string, Reader>>

/** The type that a reader returns for a valid value. */
export type Accepted<R extends Reader> = NonNullable<ReturnType<R>>

type Needed<F extends Fields> = { readonly [Key in keyof F]: Accepted<F[Key]> }
type Others<F extends Fields> = { readonly [Key in keyof F]: ReturnType<F[Key]> }

/** The service's name of a field: `due_date` for `dueDate`. */
export const wireName = (field: string) =>
  field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)

const namesOf = (fields: Fields) =>
  Object.entries(fields).map(([field, read]) => ({
    field,
    wire: read.wire ?? wireName(field),
    read,
  }))

/** Makes a reader for a field that the service calls `wire` instead of our name in snake_case. */
export const from = <T>(wire: string, read: Reader<T>): Reader<T> =>
  Object.assign((value: unknown) => read(value), { wire })

/**
 * Makes a reader for a record. It returns null if one of the `needed` fields is null. The `others`
 * may be null, or get a default from their reader.
 */
export function shape<N extends Fields>(needed: N): Reader<Needed<N> | null>
export function shape<N extends Fields, O extends Fields>(
  needed: N,
  others: O,
): Reader<(Needed<N> & Others<O>) | null>
export function shape(needed: Fields, others: Fields = {}): Reader {
  const neededFields = namesOf(needed)
  const all = [...neededFields, ...namesOf(others)]
  return (value) => {
    if (!isObj(value)) return null
    const record: Record<string, unknown> = {}
    for (const { field, wire, read } of all) record[field] = read(value[wire])
    return neededFields.some(({ field }) => record[field] === null) ? null : Object.freeze(record)
  }
}

/** Makes a reader for an array, which works like `readable` and keeps the first `max` entries. */
export const listOf =
  <T>(read: Reader<T | null>, max = Infinity): Reader<readonly T[] | null> =>
  (value) => {
    const entries = readable(value, read)
    return entries && Object.freeze(entries.slice(0, max))
  }

/** The string unchanged; empty for any other value. */
export const text = (value: unknown): string => (typeof value === 'string' ? value : '')

/** The string without surrounding blanks; empty for any other value. */
export const trimmed = (value: unknown): string => text(value).trim()

export const isTrue = (value: unknown): boolean => value === true
