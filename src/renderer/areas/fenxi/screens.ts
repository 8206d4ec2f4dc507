import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'fenxi/OA-08-1': () => import('./entry/analysis_entry.vue'),
}
