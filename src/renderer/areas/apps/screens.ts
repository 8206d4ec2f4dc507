import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'apps/OA-09-1': () => import('./selection/selection.vue'),
  'apps/OA-09-2': () => import('./drawing/drawing.vue'),
  'apps/OA-09-3': () => import('./suggestions/suggestions.vue'),
}
