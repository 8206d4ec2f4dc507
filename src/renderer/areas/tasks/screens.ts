import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'tasks/index': () => import('./my_lists/my_lists.vue'),
}
