/** The external sites that each person has opened last, stored on this computer. */
import { validEntries, num, isOneOf, str } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { readStorage, writeStorage } from '../../../base/local_storage'

export const RECENT_MAX = 8
const isResult = isOneOf(['ok', 'blocked', 'failed'] as const)

const openingOf = shape(
  {
    key: str,
    /** The name of the site. */
    entry: str,
    /** In milliseconds since 1970. */
    at: num,
    result: (value: unknown) => (isResult(value) ? value : null),
  },
  { identity: str },
)
export type Opening = Accepted<typeof openingOf>

const keyOf = (personNo: string) => `mv_oa_v5_external_recent_${personNo}`

/** Null if the stored list is malformed. */
export function readRecent(personNo: string | null): readonly Opening[] | null {
  const stored = personNo === null ? null : readStorage(keyOf(personNo))
  if (stored === null) return []
  try {
    const all: unknown = JSON.parse(stored)
    return Array.isArray(all) ? validEntries(all, openingOf).slice(0, RECENT_MAX) : null
  } catch {
    return null
  }
}

/** Adds an opening at the front and saves the list. Returns the old list if it can't save. */
export function pushRecent(personNo: string | null, opening: Opening): readonly Opening[] {
  const before = readRecent(personNo) ?? []
  const all = [opening, ...before].slice(0, RECENT_MAX)
  return personNo !== null && writeStorage(keyOf(personNo), JSON.stringify(all)) ? all : before
}
