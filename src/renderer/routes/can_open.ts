import { tdRoleOf } from '../base/roles'
import { store } from '../base/store'
import { visibleTdColumns } from './menus'
import { tdTabsForRole } from './routing'

/**
 * Whether the person can open a screen. A button that leads to one they can't isn't offered, and
 * nothing jumps there by itself.
 */
export function canOpen(columnId: string, tab: number): boolean {
  const role = tdRoleOf(store.auth.me)
  if (role === null) return false
  const column = visibleTdColumns(role).find(({ id }) => id === columnId)
  return column !== undefined && tdTabsForRole(column, role).includes(tab)
}
