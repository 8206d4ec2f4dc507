/** Stores one named set of filters on this computer. */
import { nonBlank, isObj, isOneOf } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { readStorageJson, writeStorage } from '../../../base/local_storage'
import { BUCKETS } from './theme_lists/theme_row'
import type { Bucket } from './theme_lists/theme_row'

const KEY = 'oa_td_tasks_view'

export interface SavedTaskView {
  readonly name: string
  readonly bucket: Bucket
  /** A person's id, or an empty string for all owners. */
  readonly ownerId: number | string
  readonly keyword: string
}

const isBucket = isOneOf(BUCKETS)

/**
 * Stored data is checked field by field. A missing or blank name discards the whole view, while
 * other bad fields fall back on their own: `{ name: 'a', bucket: 5, ownerId: null }` keeps its
 * name and gets bucket `all` and no owner.
 */
export function readSavedView(): SavedTaskView | null {
  const view = readStorageJson(KEY)
  if (!isObj(view) || nonBlank(view.name) === null) return null
  const { ownerId } = view
  return {
    name: text(view.name),
    bucket: isBucket(view.bucket) ? view.bucket : 'all',
    ownerId: typeof ownerId === 'number' || typeof ownerId === 'string' ? ownerId : '',
    keyword: text(view.keyword),
  }
}

/**
 * The key is fixed, so saving replaces the earlier view whatever its name.
 */
export const storeView = (view: SavedTaskView): boolean => writeStorage(KEY, JSON.stringify(view))
