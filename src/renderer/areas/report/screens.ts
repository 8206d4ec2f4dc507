import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'report/OA-07-1': () => import('./orders/order_upload.vue'),
  'report/OA-07-2': () => import('./verification/verification.vue'),
  'report/OA-07-3': () => import('./gaps/gaps.vue'),
}
