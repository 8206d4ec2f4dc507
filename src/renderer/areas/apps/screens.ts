import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'apps/selection': () => import('./selection/selection.vue'),
  'apps/drawing': () => import('./drawing/drawing.vue'),
  'apps/suggestions': () => import('./suggestions/suggestions.vue'),
}
