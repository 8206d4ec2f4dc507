/*
 * Registers two screens that load the same component on demand.
 */
import type { Screens } from '../../routes/catalog'

const entry = () => import('./entry/analysis_entry.vue')

export const screens: Screens = {
  'fenxi/entry': entry,
  'fenxi/daily_report': entry,
}
