/*
 * Maps each screen's key to a function that imports its component on demand.
 */
import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'report/orders': () => import('./orders/order_upload.vue'),
  'report/verification': () => import('./verification/verification.vue'),
  'report/gaps': () => import('./gaps/gaps.vue'),
}
