/**
 * Readers for whole records, written as tables: each field stands beside the reader of its value.
 * A field `dueDate` is read from `due_date`, as the service writes it.
 */
import { isObj, readable } from './readers'

export interface Reader<T = unknown> {
  (value: unknown): T
  /** The service's name of the field, where it differs. */
  readonly wire?: string
}
type Fields = Readonly<Record<string, Reader>>

/** What a reader gives for a value that it accepts. */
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

/** A field that the service calls otherwise. */
export const from = <T>(wire: string, read: Reader<T>): Reader<T> =>
  Object.assign((value: unknown) => read(value), { wire })

/**
 * Reads a record. When one of the needed fields can't be read there is no record; of the others
 * each one says for itself what stands for a missing value.
 */
export function shape<N extends Fields>(needed: N): Reader<Needed<N> | null>
export function shape<N extends Fields, O extends Fields>(
  needed: N,
  others: O,
): Reader<(Needed<N> & Others<O>) | null>
export function shape(needed: Fields, others: Fields = {}): Reader {
  const musts = namesOf(needed)
  const all = [...musts, ...namesOf(others)]
  return (value) => {
    if (!isObj(value)) return null
    const record: Record<string, unknown> = {}
    for (const { field, wire, read } of all) record[field] = read(value[wire])
    return musts.some(({ field }) => record[field] === null) ? null : Object.freeze(record)
  }
}

/** Reads a list as `readable` does, and keeps the first entries. */
export const listOf =
  <T>(read: Reader<T | null>, max = Infinity): Reader<readonly T[] | null> =>
  (value) => {
    const entries = readable(value, read)
    return entries && Object.freeze(entries.slice(0, max))
  }

/** A text as it stands, else the empty one. */
export const text = (value: unknown): string => (typeof value === 'string' ? value : '')

/** The same without the blanks around it. */
export const trimmed = (value: unknown): string => text(value).trim()

/** Only a plain true. */
export const isTrue = (value: unknown): boolean => value === true
