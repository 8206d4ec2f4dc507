import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'assistant/OA-05-1': () => import('./thread/assistant_page.vue'),
  'assistant/OA-05-2': () => import('./questions/questions.vue'),
  'assistant/OA-05-3': () => import('./memories/memories.vue'),
}
