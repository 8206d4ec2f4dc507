import type { Area } from '../../area'
import { createConversations } from './conversations'
import { HINT_ROUTES } from './hints'
import { createKeepsakes } from './keepsakes'

export const area: Area = ({ now }) => ({
  routes: { ...createConversations(now).routes, ...createKeepsakes(now), ...HINT_ROUTES },
})
