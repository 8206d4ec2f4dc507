import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'settings/OA-11-1': () => import('./preferences/preferences_page.vue'),
}
