import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'tasks/my_lists': () => import('./my_lists/my_lists.vue'),
  'tasks/single': () => import('./single/single_tasks.vue'),
  'tasks/dispatched': () => import('./dispatched/dispatched.vue'),
  'tasks/ended': () => import('./ended/ended.vue'),
  'tasks/detail': () => import('./detail/task_detail.vue'),
}
