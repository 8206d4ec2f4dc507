import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'apps/OA-09-3': () => import('./suggestions/suggestions.vue'),
}
