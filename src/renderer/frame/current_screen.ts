import { computed } from 'vue'
import { tdRoleOf } from '../base/roles'
import { store } from '../base/store'
import { visibleTdColumns } from '../routes/menus'
import { goToTab, tdColumnOf, tdFirstTab, tdRoute, tdTabsForRole } from '../routes/routing'
import { arriving } from './sync/sync_pages'

const role = computed(() => tdRoleOf(store.auth.me))

/**
 * The menu entries (`column`) that the person may open. Empty while the menus load after a login:
 * an incomplete list would redirect the person away from screens that they may open.
 */
export const offeredColumns = computed(() =>
  role.value === null || arriving.value ? [] : visibleTdColumns(role.value),
)

/**
 * The screen of the current route. If the person's role may not open that screen, the first allowed
 * screen of the same menu entry.
 */
export const currentScreen = computed(() => {
  const column = tdColumnOf(tdRoute.column) ?? offeredColumns.value[0] ?? null
  const tabs = column && role.value ? tdTabsForRole(column, role.value) : []
  const at = tabs.find((tab) => tab === tdRoute.tab) ?? tabs[0] ?? null
  return { column, tabs, at, tab: at === null ? null : (column?.tabs[at] ?? null) }
})

export function openColumn(id: string) {
  const column = tdColumnOf(id)
  const tab = column && role.value && tdFirstTab(column, role.value)
  if (tab !== null) goToTab({ column: id, tab })
}

/** Opens an allowed screen if the person may not open the current one. */
export function redirect() {
  const [first] = offeredColumns.value
  if (first === undefined || role.value === null) return
  const column = offeredColumns.value.find(({ id }) => id === tdRoute.column)
  if (column === undefined) openColumn(first.id)
  else if (!tdTabsForRole(column, role.value).includes(tdRoute.tab)) openColumn(column.id)
}
