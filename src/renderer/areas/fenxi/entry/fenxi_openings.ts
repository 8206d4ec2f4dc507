/** The last few times that this person opened the analysis site from here, kept on this computer. */
import { kept, oneOf, str } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { recallJson, remember } from '../../../base/page_memory'

const MOST = 6
export const HANDED_OVER = '已交给浏览器'
export const NOT_OPENED = '打开失败'

const isTone = oneOf(['success', 'danger'] as const)

const openRecordOf = shape({
  /** The moment in milliseconds, as text. */
  key: str,
  /** YYYY-MM-DD HH:MM */
  at: str,
  from: str,
  to: str,
  // Earlier versions wrote 成功.
  result: (value: unknown) => (value === '成功' ? HANDED_OVER : str(value)),
  tone: (value: unknown) => (isTone(value) ? value : null),
})
export type FenxiOpenRecord = Accepted<typeof openRecordOf>

export const openingsKey = (personNo: string | undefined) => `oa_fenxi_open:${personNo ?? 'guest'}`

export const readRecent = (key: string): FenxiOpenRecord[] => kept(recallJson(key), openRecordOf)

/** With the newest in front. What the computer doesn't store lives as long as the screen. */
export function withOpening(
  key: string,
  before: readonly FenxiOpenRecord[],
  opening: FenxiOpenRecord,
): FenxiOpenRecord[] {
  const all = [opening, ...before].slice(0, MOST)
  remember(key, JSON.stringify(all))
  return all
}
