import { tdRoleOf } from '../base/roles'
import { store } from '../base/store'
import type { ScreenName } from './catalog'
import { visibleTdColumns } from './menus'
import { tdTabsForRole } from './routing'

/** Whether the person may open a screen. Check this before showing a link or button for it. */
export function canOpen(screen: ScreenName): boolean {
  const role = tdRoleOf(store.auth.me)
  if (role === null) return false
  return visibleTdColumns(role).some((column) =>
    tdTabsForRole(column, role).some((tab) => column.tabs[tab]?.screen === screen),
  )
}
