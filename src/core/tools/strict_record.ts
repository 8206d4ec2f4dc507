/**
 * Schemas for records that are refused as a whole if a single field is invalid. Each field is
 * listed with its rule.
 */
import { nonBlank, isObj } from './readers'

export type Read<T> = (value: unknown) => T | null
/** Returns undefined for an invalid value, which makes the whole record invalid. */
type Rule<T> = (value: unknown) => T | undefined

/** The field must have a valid value. */
export const required =
  <T>(read: Read<T>): Rule<T> =>
  (value) =>
    read(value) ?? undefined
/** The field must be present, but may be null. */
export const nullable =
  <T>(read: Read<T>): Rule<T | null> =>
  (value) =>
    value === null ? null : (read(value) ?? undefined)
/** The field may be null or missing; a missing one is read as null. */
export const optional =
  <T>(read: Read<T>): Rule<T | null> =>
  (value = null) =>
    nullable(read)(value)

/** Makes a reader for a record: null if any field is invalid. Fields without a rule are dropped. */
export function strictRecord<T extends object>(rules: {
  readonly [Key in keyof T]: Rule<T[Key]>
}): Read<T> {
  const fields = Object.entries(rules) as [string, Rule<unknown>][]
  return (raw) => {
    if (!isObj(raw)) return null
    const values = fields.map(([name, rule]) => [name, rule(raw[name])] as const)
    const isValid = values.every(([, value]) => value !== undefined)
    return isValid ? (Object.freeze(Object.fromEntries(values)) as T) : null
  }
}

export const matching =
  (pattern: RegExp): Read<string> =>
  (value) =>
    typeof value === 'string' && pattern.test(value) ? value : null
/** A string that isn't blank and has at most `most` characters. */
export const maxLength =
  (most: number): Read<string> =>
  (value) => {
    const text = nonBlank(value)
    return text !== null && text.length <= most ? text : null
  }
export const among =
  <T>(entries: readonly T[]): Read<T> =>
  (value) =>
    entries.find((entry) => entry === value) ?? null
