import { nonBlank, isObj, readable } from '../../../../core/tools/readers'

/** A list that the service gets from another application, or the reason why it is missing. */
export interface Supplied<T> {
  /** Null if the list is missing; `reason` is then set. */
  readonly items: readonly T[] | null
  /** Why the list is missing or incomplete; null if it is complete. */
  readonly reason: string | null
}

/** Makes a reader for a `Supplied` list; `lacking` is the reason if the service gives none. */
export const suppliedOf =
  <T>(read: (entry: unknown) => T | null, lacking: string) =>
  (response: unknown): Supplied<T> | null => {
    if (!isObj(response)) return null
    const reason = nonBlank(response.reason)
    if (response.state === 'missing') return { items: null, reason: reason ?? lacking }
    const items = readable(response.items, read)
    if (items === null || (response.state !== 'ok' && response.state !== 'partial')) return null
    return { items, reason: response.state === 'partial' ? (reason ?? lacking) : null }
  }
