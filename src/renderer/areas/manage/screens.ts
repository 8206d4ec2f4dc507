import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'manage/OA-10-1': () => import('./people/people.vue'),
}
