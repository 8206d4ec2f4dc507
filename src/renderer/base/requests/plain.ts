import { isObj } from '../../../core/tools/readers'

/**
 * Copies a value for sending it through the bridge, which rejects reactive objects. Leaves out
 * undefined fields. Bytes and other class instances are passed on unchanged.
 */
export function plain<T>(value: T): T
export function plain(value: unknown): unknown {
  if (Array.isArray(value)) return value.map((entry: unknown) => plain(entry))
  if (!isRecord(value)) return value
  const present = Object.entries(value).filter(([, entry]) => entry !== undefined)
  return Object.fromEntries(present.map(([key, entry]) => [key, plain(entry)]))
}

function isRecord(value: unknown): value is Record<string, unknown> {
  if (!isObj(value)) return false
  const kind: unknown = Object.getPrototypeOf(value)
  return kind === Object.prototype || kind === null
}
