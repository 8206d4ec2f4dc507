import { nonBlank, isObj, readable } from '../../../../core/tools/readers'

/** A list that the service has from a sister application, or why that doesn't supply it. */
export interface Supplied<T> {
  /** Null when nothing is supplied; `reason` then says why. */
  readonly items: readonly T[] | null
  /** What the list lacks, if anything. */
  readonly reason: string | null
}

/** Null for an answer that isn't what it should be. */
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
