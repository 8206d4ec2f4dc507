import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'team/OA-03-1': () => import('./pool/pool.vue'),
  'team/OA-03-2': () => import('./acceptance/acceptance.vue'),
  'team/OA-03-3': () => import('./execution/execution.vue'),
  'team/OA-03-4': () => import('./owners/owners.vue'),
}
