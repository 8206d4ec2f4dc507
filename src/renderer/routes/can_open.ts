import { tdRoleOf } from '../base/roles'
import { store } from '../base/store'
import type { ScreenName } from './catalog'
import { visibleTdColumns } from './menus'
import { tdTabsForRole } from './routing'

/**
 * Whether the person may open a screen. Check it before offering a link to the screen, and before
 * opening it automatically.
 */
export function canOpen(screen: ScreenName): boolean {
  const role = tdRoleOf(store.auth.me)
  if (role === null) return false
  return visibleTdColumns(role).some((column) =>
    tdTabsForRole(column, role).some((tab) => column.tabs[tab]?.screen === screen),
  )
}
