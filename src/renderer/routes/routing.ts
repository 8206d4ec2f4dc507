import { reactive, shallowRef } from 'vue'
import { lookup } from '../../core/tools/readers'
import type { TdRole } from '../base/roles'
import { setTdPage, store } from '../base/store'
import { readTdAddress, showAddress, tdAddress } from './addresses'
import type { TdAddress } from './addresses'
import { columns, placeOf } from './catalog'
import type { ScreenName, TdColumn, TdTab } from './catalog'
import { LEGACY_PAGE } from './legacy_pages'

const catalog = shallowRef(columns)

/** Replaces the catalog, so that developers can open its hidden screens. */
export function setTdCatalog(next: readonly TdColumn[]) {
  catalog.value = next
}

/** Whether tasks can be assigned to people. Some tabs are hidden otherwise. */
export const tdAssignFlow = reactive({ enabled: true, loaded: false })

export function setTdAssignFlow(enabled: boolean) {
  tdAssignFlow.enabled = enabled
  tdAssignFlow.loaded = true
}

/** The current route: a column and the index of a tab. Changed only by `goToTab`. */
export const tdRoute = reactive({
  column: 'workbench',
  tab: 0,
  /** The plan item that the schedule opens. */
  focusTask: null as number | null,
  /** Whether the schedule shows the overdue items. */
  overdueFocus: false,
})

const shownColumns = () => catalog.value.filter(({ hidden }) => !hidden)

export const tdColumnOf = (id: string): TdColumn | null =>
  shownColumns().find((column) => column.id === id) ?? null

/** Whether a tab is hidden because tasks can't be assigned. */
export const tdEntryHidden = ({ hidden_when }: TdTab): boolean =>
  hidden_when === 'assign_flow_off' && !tdAssignFlow.enabled

/** The indexes of the tabs that a role may open. */
export const tdTabsForRole = ({ tabs }: TdColumn, role: TdRole): number[] =>
  tabs.flatMap((tab, at) =>
    !tab.hidden && tab.roles.includes(role) && !tdEntryHidden(tab) ? [at] : [],
  )

export const tdFirstTab = (column: TdColumn, role: TdRole): number | null =>
  tdTabsForRole(column, role)[0] ?? null

export const tdColumnsForRole = (role: TdRole): TdColumn[] =>
  shownColumns().filter((column) => tdFirstTab(column, role) !== null)

/** Opens the screen of an address. Ignores columns that are unknown or hidden. */
export function goToTab({ column: id, tab, task = null, overdue = false }: TdAddress) {
  const column = tdColumnOf(id)
  if (column === null) return
  tdRoute.column = id
  tdRoute.tab = Math.min(tab, column.tabs.length - 1)
  tdRoute.focusTask = task
  tdRoute.overdueFocus = overdue

  const page = lookup(LEGACY_PAGE, id)
  if (page !== undefined && page !== store.page) setTdPage(page)
  showAddress(tdAddress({ column: id, tab: tdRoute.tab, task, overdue }))
}

/**
 * Opens a screen. Check `canOpen` before offering a link to it. For the schedule, `focus` selects a
 * plan item or the overdue ones.
 */
export function goTo<Name extends ScreenName>(
  screen: Name,
  focus?: Name extends 'plans/schedule' ? Pick<TdAddress, 'task' | 'overdue'> : never,
) {
  goToTab({ ...placeOf(screen), ...focus })
}

/** Opens the screen of the window's address. */
export function syncTdFromHash() {
  const address = readTdAddress(location.hash)
  if (address === null) return
  goToTab(address)
  if (address.column === 'messages' && address.message) store.focusId = address.message
}
