import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'messages/OA-04-1': () => import('./received/received.vue'),
  'messages/OA-04-2': () => import('./business/business_messages.vue'),
  'messages/OA-04-3': () => import('./data_status/data_status.vue'),
  'messages/OA-04-4': () => import('./nudges/nudges.vue'),
  'messages/OA-04-5': () => import('./system/system_messages.vue'),
}
