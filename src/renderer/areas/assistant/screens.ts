/*
 * Maps assistant screen names to dynamic imports, so each page loads when requested.
 */
import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'assistant/thread': () => import('./thread/assistant_page.vue'),
  'assistant/questions': () => import('./questions/questions.vue'),
  'assistant/memories': () => import('./memories/memories.vue'),
}
