/*
 * Maps the settings route to its page, imported on demand.
 */
import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'settings/preferences': () => import('./preferences/preferences_page.vue'),
}
