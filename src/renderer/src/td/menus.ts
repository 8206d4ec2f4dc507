/** Which columns the service grants to the signed-in person, on top of what their role may open. */
import { shallowRef } from 'vue'
import { isObj, kept, own, str } from '../../../core/readers'
import { createTurn } from '../../../core/turn'
import { api } from '../libs/api'
import { registerReset } from '../libs/resets'
import type { TdRole } from '../libs/roles'
import { store } from '../libs/store'
import { toast } from '../libs/toasts'
import { readTdAddress } from './addresses'
import type { TdColumn } from './catalog'
import {
  setTdAssignFlow,
  tdAssignFlow,
  tdColumnOf,
  tdColumnsForRole,
  tdEntryHidden,
} from './routing'

/** The menu keys of the service, any one of which unlocks a column. Other columns need none. */
const TD_COLUMN_MENU_KEYS: Readonly<Record<string, readonly string[]>> = Object.freeze({
  messages: ['inbox'],
  team: ['team'],
  assistant: ['ai'],
  plans: ['plan'],
  report: ['order_upload'],
  ribao: ['ribao'],
  fenxi: ['fenxi'],
  selection: ['fenxi'],
  draw: ['ai'],
  feedback: ['feedback'],
  manage: ['admin', 'people', 'hub_admin', 'oplog'],
  settings: ['settings'],
})

/** `keys` null stands for "not known": then nothing is held back. */
export const filterTdColumns = (columns: readonly TdColumn[], keys: readonly string[] | null) =>
  columns.filter(({ id }) => {
    const needed = own(TD_COLUMN_MENU_KEYS, id)
    return keys === null || needed === undefined || needed.some((key) => keys.includes(key))
  })

const LIGHT_HIDDEN_COLUMNS = ['tasks', 'messages']

/** What the side menu lists: two columns are left out while nobody can assign tasks. */
export const filterTdLightColumns = (columns: readonly TdColumn[]) =>
  columns.filter(({ id }) => tdAssignFlow.enabled || !LIGHT_HIDDEN_COLUMNS.includes(id))

export const visibleMenuKeysOf = (answer: unknown): readonly string[] | null =>
  isObj(answer) && Array.isArray(answer.items)
    ? kept(answer.items, (item) => (isObj(item) ? str(item.key) : null))
    : null

const menuKeys = shallowRef<readonly string[] | null>(null)
const turn = createTurn()

registerReset('menus', () => {
  turn.next()
  menuKeys.value = null
})

/** The columns offered to a person of this role. */
export const visibleTdColumns = (role: TdRole): TdColumn[] =>
  filterTdColumns(tdColumnsForRole(role), menuKeys.value ?? store.visibility?.menus ?? null)

async function loadAssignFlow() {
  const answer = await api.get('/api/plan/todo/flow-status')
  const isOff = answer.ok && isObj(answer.data) && answer.data.assign_flow_enabled === false
  setTdAssignFlow(!isOff)
}

function isSwitchedOff(hash: string): boolean {
  const address = readTdAddress(hash)
  const tab = address && tdColumnOf(address.column)?.tabs[address.tab]
  return tab ? tdEntryHidden(tab) : false
}

export async function loadTdMenus() {
  const mine = turn.next()
  // The route moves away from a switched-off tab as soon as the switch is known.
  const openedOn = location.hash
  if (!tdAssignFlow.loaded) await loadAssignFlow()
  if (isSwitchedOff(openedOn)) toast.info('这个页面已停用，请在「我的清单」处理')

  const answer = await api.get('/api/client/entries')
  if (turn.isCurrent(mine)) menuKeys.value = answer.ok ? visibleMenuKeysOf(answer.data) : null
}
