/** What the service unlocks for a person: menu keys, and whether tasks can be assigned. */
import { isObj, lookup, readable, str } from '../../core/tools/readers'

interface Column {
  readonly id: string
}

/** Columns of the side menu and the keys that open them; one is enough. Others are always open. */
const COLUMN_KEYS: Readonly<Record<string, readonly string[]>> = Object.freeze({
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

/** The keys in the service's answer; null when it can't be read. */
export const visibleMenuKeysOf = (response: unknown): string[] | null =>
  isObj(response) ? readable(response.items, (item) => (isObj(item) ? str(item.key) : null)) : null

/** The columns that these keys open; without an answer nothing is held back. */
export const filterTdColumns = <T extends Column>(
  columns: readonly T[],
  keys: readonly string[] | null,
): T[] =>
  columns.filter(({ id }) => {
    const needed = lookup(COLUMN_KEYS, id)
    return keys === null || needed === undefined || needed.some((key) => keys.includes(key))
  })

/** Tasks can be assigned unless the service says no; null when it says nothing that can be read. */
export const assignFlowEnabledOf = (response: unknown): boolean | null =>
  isObj(response) ? response.assign_flow_enabled !== false : null

const LIGHT_HIDDEN_COLUMNS = ['tasks', 'messages']

/** The side menu leaves two columns out while nobody can assign tasks. */
export const filterTdLightColumns = <T extends Column>(
  columns: readonly T[],
  assignFlowEnabled: boolean,
): T[] => columns.filter(({ id }) => assignFlowEnabled || !LIGHT_HIDDEN_COLUMNS.includes(id))
