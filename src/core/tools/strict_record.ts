/**
 * Rules for records that are refused whole when one of their fields is wrong, written as tables:
 * each field stands beside its rule.
 */
import { nonBlank, isObj } from './readers'

export type Read<T> = (value: unknown) => T | null
/** Undefined stands for a value that breaks its rule, and with it the whole record. */
type Rule<T> = (value: unknown) => T | undefined

/** A value that has to be there. */
export const required =
  <T>(read: Read<T>): Rule<T> =>
  (value) =>
    read(value) ?? undefined
/** A value that has to be there, if only as null. */
export const nullable =
  <T>(read: Read<T>): Rule<T | null> =>
  (value) =>
    value === null ? null : (read(value) ?? undefined)
/** A value that may be missing. */
export const optional =
  <T>(read: Read<T>): Rule<T | null> =>
  (value = null) =>
    nullable(read)(value)

/** A record that keeps all its rules. Fields without a rule are left out. */
export function strictRecord<T extends object>(rules: {
  readonly [Key in keyof T]: Rule<T[Key]>
}): Read<T> {
  const fields = Object.entries(rules) as [string, Rule<unknown>][]
  return (raw) => {
    if (!isObj(raw)) return null
    const values = fields.map(([name, rule]) => [name, rule(raw[name])] as const)
    const isSound = values.every(([, value]) => value !== undefined)
    return isSound ? (Object.freeze(Object.fromEntries(values)) as T) : null
  }
}

export const matching =
  (pattern: RegExp): Read<string> =>
  (value) =>
    typeof value === 'string' && pattern.test(value) ? value : null
/** A text that is more than blanks, and not too long. */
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
