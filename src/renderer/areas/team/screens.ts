/*
 * Maps the team area's route keys to dynamic imports, which load a screen's module on demand.
 */
import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'team/pool': () => import('./pool/pool.vue'),
  'team/acceptance': () => import('./acceptance/acceptance.vue'),
  'team/execution': () => import('./execution/execution.vue'),
  'team/owners': () => import('./owners/owners.vue'),
}
