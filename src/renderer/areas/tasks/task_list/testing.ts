/** For tests only: tasks as the service lists them. */
import type { Rec } from '../../../../core/tools/readers'
import { answered } from '../../../../shared/testing'
import { notedMeans } from '../../../base/models/testing'
import { sentTask } from '../action/testing'
import { taskOf } from '../shared/task'
import type { Task } from '../shared/task'

export const sent = (id: number, more: Rec = {}) =>
  sentTask({ id, status: 'open', source: 'oa', ...more })

/** The same as the lists have read it. */
export const listed = (id: number, more: Rec = {}) => taskOf(sent(id, more)) as Task

export const paged = (items: readonly Rec[], counts: Rec = {}) =>
  answered({ items, total: items.length, counts })

/** The means of a list. */
export function listMeans(...who: Parameters<typeof notedMeans>) {
  const noted = notedMeans(...who)
  return { ...noted, means: { ...noted.means, shopName: () => noted.view.shop && '旗舰店' } }
}
