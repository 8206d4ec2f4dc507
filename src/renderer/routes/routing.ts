import { reactive, shallowRef } from 'vue'
import { lookup } from '../../core/tools/readers'
import type { TdRole } from '../base/roles'
import { setTdPage, store } from '../base/store'
import { readTdAddress, showAddress, tdAddress } from './addresses'
import type { TdAddress } from './addresses'
import { columns, placeOf } from './catalog'
import type { ScreenName, TdColumn, TdTab } from './catalog'
import { LEGACY_PAGE } from './legacy_pages'

/** The catalog in force. */
const catalog = shallowRef(columns)

/** Replaces the catalog, to show screens that it hides. */
export function setTdCatalog(next: readonly TdColumn[]) {
  catalog.value = next
}

/** Whether tasks can be assigned to people at present; some tabs make no sense without it. */
export const tdAssignFlow = reactive({ enabled: true, loaded: false })

export function setTdAssignFlow(enabled: boolean) {
  tdAssignFlow.enabled = enabled
  tdAssignFlow.loaded = true
}

/** The screen that is shown. Only `goToTab` writes it. */
export const tdRoute = reactive({
  column: 'workbench',
  tab: 0,
  /** The plan item that the schedule opens. */
  focusTask: null as number | null,
  /** Whether the schedule opens what is overdue. */
  overdueFocus: false,
})

const shownColumns = () => catalog.value.filter(({ hidden }) => !hidden)

export const tdColumnOf = (id: string): TdColumn | null =>
  shownColumns().find((column) => column.id === id) ?? null

/** Whether a tab is away because nobody can assign tasks at present. */
export const tdEntryHidden = ({ hidden_when }: TdTab): boolean =>
  hidden_when === 'assign_flow_off' && !tdAssignFlow.enabled

/** The numbers of the tabs that a role may open. */
export const tdTabsForRole = ({ tabs }: TdColumn, role: TdRole): number[] =>
  tabs.flatMap((tab, at) =>
    !tab.hidden && tab.roles.includes(role) && !tdEntryHidden(tab) ? [at] : [],
  )

export const tdFirstTab = (column: TdColumn, role: TdRole): number | null =>
  tdTabsForRole(column, role)[0] ?? null

export const tdColumnsForRole = (role: TdRole): TdColumn[] =>
  shownColumns().filter((column) => tdFirstTab(column, role) !== null)

/** Goes where an address leads. A column that the catalog doesn't offer changes nothing. */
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

/** Goes to a screen; `canOpen` tells whether to offer the way. The schedule can be told what to open. */
export function goTo<Name extends ScreenName>(
  screen: Name,
  focus?: Name extends 'plans/schedule' ? Pick<TdAddress, 'task' | 'overdue'> : never,
) {
  goToTab({ ...placeOf(screen), ...focus })
}

/** Goes where the window's address says. */
export function syncTdFromHash() {
  const address = readTdAddress(location.hash)
  if (address === null) return
  goToTab(address)
  if (address.column === 'messages' && address.message) store.focusId = address.message
}
