/**
 * Addresses of screens: `#/oa/<column>/<tab index>`, with optional parameters for the item to open.
 * A column is an entry of the side menu.
 */
import { idOf } from '../../core/tools/readers'

export interface TdAddress {
  readonly column: string
  readonly tab: number
  /** A plan item to open. */
  readonly task?: number | null
  /** Whether to show the overdue plan items. */
  readonly overdue?: boolean
  /** A message to open. Links may contain it, but the window's own address doesn't keep it. */
  readonly message?: number | null
}

const ADDRESS = /^#\/oa\/([a-z_]+)\/(\d+)(?:\?(.*))?$/

export function readTdAddress(hash: string): TdAddress | null {
  const [, column, tab, query] = ADDRESS.exec(hash) ?? []
  if (column === undefined) return null
  const params = new URLSearchParams(query)
  return {
    column,
    tab: Number(tab),
    task: idOf(Number(params.get('task'))),
    overdue: params.get('overdue') === '1',
    message: idOf(Number(params.get('message_id'))),
  }
}

export function tdAddress({ column, tab, task = null, overdue = false }: TdAddress): string {
  const params = new URLSearchParams()
  if (task !== null) params.set('task', String(task))
  if (overdue) params.set('overdue', '1')
  return `#/oa/${column}/${tab}${params.size > 0 ? `?${params}` : ''}`
}

const withoutItem = (hash: string) => hash.split('?')[0]

/**
 * Sets the window's address. The route follows through the `hashchange` event. An item to open gets
 * no history entry if its screen is already open. Otherwise the back button would open the item again
 * instead of leaving the screen.
 */
export function showAddress(hash: string) {
  if (location.hash === hash) return
  if (withoutItem(location.hash) === withoutItem(hash)) location.replace(hash)
  else location.hash = hash
}
