import { every, isObj, str } from '../../../core/readers'
import { notificationIdentity } from '../../../core/view_as'
import { api } from './api'
import { store } from './store'
import type { Visibility } from './store'

export function parseVisibility(answer: unknown): Visibility | null {
  if (!isObj(answer) || typeof answer.can_draw !== 'boolean') return null
  const menus = every(answer.menus, str)
  if (menus === null) return null
  return Object.freeze({
    menus,
    canDraw: answer.can_draw,
    ...(answer.ai_context === true && { aiContext: true as const }),
    ...(answer.ai_task_link === true && { aiTaskLink: true as const }),
  })
}

/** An account without any role: it is signed in, but there is nothing it may open. */
export const noRoleAssigned = (visibility: Visibility | null): boolean =>
  visibility?.menus.length === 0

/**
 * Loads the person's menus. An answer for a former person changes nothing; when only the
 * record of the same person was renewed meanwhile, the menus are asked for again at once.
 */
export async function loadVisibility(): Promise<void> {
  const { me } = store.auth
  const answer = await api.get('/api/auth/visibility')
  if (store.auth.me === me) {
    store.visibility = answer.ok ? parseVisibility(answer.data) : null
  } else if (notificationIdentity(store.auth.me) === notificationIdentity(me)) {
    await loadVisibility()
  }
}
