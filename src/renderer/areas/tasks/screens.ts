import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'tasks/index': () => import('./my_lists/my_lists.vue'),
  'tasks/OA-02-2': () => import('./single/single_tasks.vue'),
  'tasks/OA-02-3': () => import('./dispatched/dispatched.vue'),
  'tasks/OA-02-4': () => import('./ended/ended.vue'),
  'tasks/OA-02-5': () => import('./detail/task_detail.vue'),
}
