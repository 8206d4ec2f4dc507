/** The one set of filters that a person keeps on this computer. */
import { filled, isObj, oneOf } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { recallJson, remember } from '../../../base/page_memory'
import { BUCKETS } from './theme/theme_row'
import type { Bucket } from './theme/theme_row'

const KEY = 'oa_td_tasks_view'

export interface SavedTaskView {
  readonly name: string
  readonly bucket: Bucket
  /** A number; a text where nobody is chosen. */
  readonly ownerId: number | string
  readonly keyword: string
}

const isBucket = oneOf(BUCKETS)

export function readSavedView(): SavedTaskView | null {
  const view = recallJson(KEY)
  if (!isObj(view) || filled(view.name) === null) return null
  const { ownerId } = view
  return {
    name: text(view.name),
    bucket: isBucket(view.bucket) ? view.bucket : 'all',
    ownerId: typeof ownerId === 'number' || typeof ownerId === 'string' ? ownerId : '',
    keyword: text(view.keyword),
  }
}

export const keepView = (view: SavedTaskView): boolean => remember(KEY, JSON.stringify(view))
