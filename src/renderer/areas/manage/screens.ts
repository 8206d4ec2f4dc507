/*
 * Maps the key of each management screen to a function that imports its Vue component, so a
 * component is requested when its function is called, not when this table is imported.
 */
import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'manage/people': () => import('./people/people.vue'),
  'manage/grants': () => import('./grants/grants.vue'),
  'manage/delivery': () => import('./delivery/delivery.vue'),
  'manage/sources': () => import('./sources/sources.vue'),
  'manage/bots': () => import('./bots/bots.vue'),
  'manage/team_stats': () => import('./team_stats/team_stats.vue'),
  'manage/usage': () => import('./usage/usage.vue'),
  'manage/oplog': () => import('./oplog/oplog.vue'),
  'manage/config': () => import('./config/config.vue'),
  'manage/quotes': () => import('./quotes/quotes.vue'),
  'manage/ai_usage': () => import('./ai_usage/ai_usage.vue'),
  'manage/privacy': () => import('./privacy/privacy.vue'),
}
