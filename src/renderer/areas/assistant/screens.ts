import type { Screens } from '../../routes/catalog'

export const screens: Screens = {
  'assistant/OA-05-1': () => import('./thread/assistant_page.vue'),
}
