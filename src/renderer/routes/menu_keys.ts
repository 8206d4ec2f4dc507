/** The menu keys that the service grants to a person, and whether tasks can be assigned. */
import { isObj, lookup, readable, str } from '../../core/tools/readers'

interface Column {
  readonly id: string
}

/** The keys that allow a menu column; one is enough. Columns without keys are always allowed. */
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

/** Parses the menu keys in a response; null if it is malformed. */
export const visibleMenuKeysOf = (response: unknown): string[] | null =>
  isObj(response) ? readable(response.items, (item) => (isObj(item) ? str(item.key) : null)) : null

/** The menu columns that the keys allow. All columns if the keys are unknown (null). */
export const filterTdColumns = <T extends Column>(
  columns: readonly T[],
  keys: readonly string[] | null,
): T[] =>
  columns.filter(({ id }) => {
    const needed = lookup(COLUMN_KEYS, id)
    return keys === null || needed === undefined || needed.some((key) => keys.includes(key))
  })

/** Whether tasks can be assigned: true unless the response says false. Null if it is malformed. */
export const assignFlowEnabledOf = (response: unknown): boolean | null =>
  isObj(response) ? response.assign_flow_enabled !== false : null

const LIGHT_HIDDEN_COLUMNS = ['tasks', 'messages']

/** Removes tasks and messages from the side menu while tasks can't be assigned. */
export const filterTdLightColumns = <T extends Column>(
  columns: readonly T[],
  assignFlowEnabled: boolean,
): T[] => columns.filter(({ id }) => assignFlowEnabled || !LIGHT_HIDDEN_COLUMNS.includes(id))
