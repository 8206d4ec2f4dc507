import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'plans/OA-06-1': () => import('./schedule/schedule.vue'),
  'plans/OA-06-2': () => import('./recurring/recurring.vue'),
  'plans/OA-06-3': () => import('./notes/notes.vue'),
  'plans/OA-06-4': () => import('./goals/goals.vue'),
  'plans/OA-06-5': () => import('./members/members.vue'),
}
