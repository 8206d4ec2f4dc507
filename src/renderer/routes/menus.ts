/**
 * Which columns (entries of the side menu) the service grants to the signed-in person. The person's
 * role has to allow them, too.
 */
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

/**
 * The menu keys that the service grants to the person; null until they have loaded successfully.
 * `loaded` is true after the first response, even a failed one.
 */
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

/**
 * The columns that both the role and the service allow. While the menu keys are unknown, the menus
 * in `store.visibility` decide.
 */
export const visibleTdColumns = (role: TdRole): TdColumn[] =>
  filterTdColumns(tdColumnsForRole(role), tdMenus.keys ?? store.visibility?.menus ?? null)

function isSwitchedOff(hash: string): boolean {
  const address = readTdAddress(hash)
  const tab = address && tdColumnOf(address.column)?.tabs[address.tab]
  return tab ? tdEntryHidden(tab) : false
}

/** Loads whether tasks can be assigned. Does nothing after the first valid response. */
async function loadAssignFlow() {
  if (tdAssignFlow.loaded) return
  const { ok, data } = await api.get('/api/plan/todo/flow-status')
  const enabled = ok ? assignFlowEnabledOf(data) : null
  if (enabled !== null) setTdAssignFlow(enabled)
}

/** Loads the menu keys. If that fails, the previous keys stay. */
export async function loadTdMenus() {
  if (running) return
  running = true
  const mine = turn.now()
  // Read before `loadAssignFlow`, as its response makes the client leave a disabled tab.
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

/** Retries if loading the menus has failed. Called after each successful inbox poll. */
export function retryTdMenus() {
  if (tdMenus.loaded && (tdMenus.keys === null || !tdAssignFlow.loaded)) void loadTdMenus()
}
