import type { Screens } from '../../routes/catalog'

/** One component for all roles, although the catalog has a separate screen for each. */
const home = () => import('./workbench.vue')

export const screens: Screens = {
  'workbench/operator': home,
  'workbench/boss': home,
  'workbench/hq': home,
  'workbench/admin': home,
  'workbench/alerts': () => import('./alerts/alerts.vue'),
}
