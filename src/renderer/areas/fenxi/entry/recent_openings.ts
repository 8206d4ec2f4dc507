/** The latest openings of the analysis site, stored on this computer for each person. */
import { validEntries, isOneOf, str } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { readStorageJson, writeStorage } from '../../../base/local_storage'

const MOST = 6
export const HANDED_OVER = '已交给浏览器'
export const NOT_OPENED = '打开失败'

const isTone = isOneOf(['success', 'danger'] as const)

const openRecordOf = shape({
  /** The time in milliseconds, as a string. */
  key: str,
  /** YYYY-MM-DD HH:MM */
  at: str,
  from: str,
  to: str,
  // Records stored by older versions have 成功 here.
  result: (value: unknown) => (value === '成功' ? HANDED_OVER : str(value)),
  tone: (value: unknown) => (isTone(value) ? value : null),
})
export type FenxiOpenRecord = Accepted<typeof openRecordOf>

export const openingsKey = (personNo: string | undefined) => `oa_fenxi_open:${personNo ?? 'guest'}`

export const readRecent = (key: string): FenxiOpenRecord[] =>
  validEntries(readStorageJson(key), openRecordOf)

/** Adds an opening at the front and saves the list. Returns the new list even if saving fails. */
export function addOpening(
  key: string,
  before: readonly FenxiOpenRecord[],
  opening: FenxiOpenRecord,
): FenxiOpenRecord[] {
  const all = [opening, ...before].slice(0, MOST)
  writeStorage(key, JSON.stringify(all))
  return all
}
