/** Which columns the service grants to the signed-in person, on top of what their role may open. */
import { shallowReactive } from 'vue'
import { createTurn } from '../../core/tools/turn'
import { api } from '../base/requests/api'
import { registerReset } from '../base/resets'
import type { TdRole } from '../base/roles'
import { store } from '../base/store'
import { toast } from '../base/toasts'
import { readTdAddress } from './addresses'
import type { TdColumn } from './catalog'
import { assignFlowEnabledOf, filterTdColumns, visibleMenuKeysOf } from './menu_keys'
import {
  setTdAssignFlow,
  tdAssignFlow,
  tdColumnOf,
  tdColumnsForRole,
  tdEntryHidden,
} from './routing'

/** What the service unlocked, once it has answered for this person; null when it didn't say. */
export const tdMenus = shallowReactive({
  keys: null as readonly string[] | null,
  loaded: false,
})
const turn = createTurn()

registerReset(() => {
  turn.next()
  Object.assign(tdMenus, { keys: null, loaded: false })
})

/** The columns offered to a person of this role. */
export const visibleTdColumns = (role: TdRole): TdColumn[] =>
  filterTdColumns(tdColumnsForRole(role), tdMenus.keys ?? store.visibility?.menus ?? null)

function isSwitchedOff(hash: string): boolean {
  const address = readTdAddress(hash)
  const tab = address && tdColumnOf(address.column)?.tabs[address.tab]
  return tab ? tdEntryHidden(tab) : false
}

export async function loadTdMenus() {
  const mine = turn.now()
  // The route moves away from a switched-off tab as soon as the switch is known.
  const openedOn = location.hash
  if (!tdAssignFlow.loaded) {
    const status = await api.get('/api/plan/todo/flow-status')
    setTdAssignFlow(assignFlowEnabledOf(status.ok ? status.data : null))
  }
  if (isSwitchedOff(openedOn)) toast.info('这个页面已停用，请在「我的清单」处理')

  const answer = await api.get('/api/client/entries')
  if (!turn.isCurrent(mine)) return
  tdMenus.keys = answer.ok ? visibleMenuKeysOf(answer.data) : null
  tdMenus.loaded = true
}
