/*
 * Maps the route names of the plans area to functions that import the screens, so that a screen's
 * code is loaded on demand.
 */
import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'plans/schedule': () => import('./schedule/schedule.vue'),
  'plans/recurring': () => import('./recurring/recurring.vue'),
  'plans/notes': () => import('./notes/notes.vue'),
  'plans/goals': () => import('./goals/goals.vue'),
  'plans/members': () => import('./members/members.vue'),
}
