import type { Screens } from '../../routes/catalog'

/** All roles share this component, but each has its own tab. */
const home = () => import('./workbench.vue')

export const screens: Screens = {
  'workbench/operator': home,
  'workbench/boss': home,
  'workbench/hq': home,
  'workbench/admin': home,
  'workbench/alerts': () => import('./alerts/alerts.vue'),
}
