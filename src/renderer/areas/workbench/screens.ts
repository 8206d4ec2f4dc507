import type { Screens } from '../../routes/catalog'

/** Each role has a tab of its own for it. */
const home = () => import('./workbench.vue')

export const screens: Screens = {
  'workbench/operator': home,
  'workbench/boss': home,
  'workbench/hq': home,
  'workbench/admin': home,
  'workbench/alerts': () => import('./alerts/alerts.vue'),
}
