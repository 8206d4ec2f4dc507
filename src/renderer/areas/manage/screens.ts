import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'manage/OA-10-1': () => import('./people/people.vue'),
  'manage/OA-10-2': () => import('./grants/grants.vue'),
}
