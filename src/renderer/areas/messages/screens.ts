/*
 * Maps the address of each message screen to a function that imports its component when called,
 * not at start-up.
 */
import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'messages/received': () => import('./received/received.vue'),
  'messages/business': () => import('./business/business_messages.vue'),
  'messages/data_status': () => import('./data_status/data_status.vue'),
  'messages/nudges': () => import('./nudges/nudges.vue'),
  'messages/system': () => import('./system/system_messages.vue'),
}
