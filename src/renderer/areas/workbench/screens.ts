import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'workbench/index': () => import('./workbench.vue'),
}
