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
let running = false

registerReset(() => {
  turn.next()
  running = false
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

/** Only a good answer settles whether tasks can be assigned, for as long as the client runs. */
async function loadAssignFlow() {
  if (tdAssignFlow.loaded) return
  const { ok, data } = await api.get('/api/plan/todo/flow-status')
  const enabled = ok ? assignFlowEnabledOf(data) : null
  if (enabled !== null) setTdAssignFlow(enabled)
}

/** Loads what is not known yet; what is known stays until a good answer replaces it. */
export async function loadTdMenus() {
  if (running) return
  running = true
  const mine = turn.now()
  // The route moves away from a switched-off tab as soon as the switch is known.
  const openedOn = location.hash
  const entries = api.get('/api/client/entries')
  await loadAssignFlow()
  if (isSwitchedOff(openedOn)) toast.info('这个页面已停用，请在「我的清单」处理')

  const response = await entries
  if (!turn.isCurrent(mine)) return
  running = false
  tdMenus.keys = (response.ok ? visibleMenuKeysOf(response.data) : null) ?? tdMenus.keys
  tdMenus.loaded = true
}

/** Asks again for menus that could not be had, once the service answers. */
export function retryTdMenus() {
  if (tdMenus.loaded && (tdMenus.keys === null || !tdAssignFlow.loaded)) void loadTdMenus()
}
