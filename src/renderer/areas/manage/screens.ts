import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'manage/OA-10-1': () => import('./people/people.vue'),
  'manage/OA-10-2': () => import('./grants/grants.vue'),
  'manage/OA-10-3': () => import('./delivery/delivery.vue'),
  'manage/OA-10-4': () => import('./sources/sources.vue'),
  'manage/OA-10-5': () => import('./bots/bots.vue'),
  'manage/OA-10-6': () => import('./team_stats/team_stats.vue'),
  'manage/OA-10-7': () => import('./usage/usage.vue'),
  'manage/OA-10-8': () => import('./oplog/oplog.vue'),
  'manage/OA-10-9': () => import('./config/config.vue'),
  'manage/OA-10-10': () => import('./quotes/quotes.vue'),
  'manage/OA-10-11': () => import('./ai_usage/ai_usage.vue'),
  'manage/OA-10-12': () => import('./privacy/privacy.vue'),
}
