import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'workbench/index': () => import('./workbench.vue'),
  'alerts/td_alert_aggregate': () => import('./alerts/alerts.vue'),
}
