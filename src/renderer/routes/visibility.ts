import { allEntries, isObj, str } from '../../core/tools/readers'
import { createTurn } from '../../core/tools/turn'
import { api } from '../base/requests/api'
import { registerReset } from '../base/resets'
import { store } from '../base/store'
import type { Visibility } from '../base/store'

/** Parses the menus and features that the person may use. Null for a malformed response. */
export function parseVisibility(response: unknown): Visibility | null {
  if (!isObj(response) || typeof response.can_draw !== 'boolean') return null
  const menus = allEntries(response.menus, str)
  if (menus === null) return null
  return Object.freeze({
    menus,
    canDraw: response.can_draw,
    ...(response.ai_context === true && { aiContext: true as const }),
    ...(response.ai_task_link === true && { aiTaskLink: true as const }),
  })
}

/** Whether the person has no role yet, and so may open nothing. False until that is known. */
export const noRoleAssigned = (visibility: Visibility | null): boolean =>
  visibility?.menus.length === 0

const turn = createTurn()
let running: Promise<void> | null = null

registerReset(() => {
  turn.next()
  running = null
})

async function load() {
  const mine = turn.next()
  const response = await api.get('/api/auth/visibility')
  if (!turn.isCurrent(mine)) return
  running = null
  store.visibility = response.ok ? parseVisibility(response.data) : null
}

/** Loads the person's menus. A call during a load returns that load, as several places call it. */
export const loadVisibility = () => (running ??= load())
