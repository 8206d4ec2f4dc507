/** For tests only: tasks as the service lists them. */
import type { Rec } from '../../../../core/tools/readers'
import { answered } from '../../../../shared/testing'
import { notedMeans } from '../../../base/models/testing'
import { sampleTask } from '../shared/dialog/testing'

export const listed = (id: number, more: Rec = {}) =>
  sampleTask({ id, status: 'open', source: 'oa', ...more })

export const paged = (items: readonly object[], counts: Rec = {}) =>
  answered({ items, total: items.length, counts })

/** The means of a list. */
export function listMeans(...who: Parameters<typeof notedMeans>) {
  const noted = notedMeans(...who)
  return { ...noted, means: { ...noted.means, shopName: () => noted.view.shop && '旗舰店' } }
}
