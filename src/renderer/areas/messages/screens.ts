import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'messages/OA-04-1': () => import('./received/received.vue'),
}
