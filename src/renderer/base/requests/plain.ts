import { isObj } from '../../../core/tools/readers'

/**
 * A copy that can leave the page. The bridge refuses reactive records, so whatever a screen
 * hands to it passes through here; bytes and other objects stay as they are.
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
