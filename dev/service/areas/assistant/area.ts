/*
 * Merges the assistant's three route tables into one area; for equal keys the later wins.
 */
import type { Area } from '../../area'
import { createConversations } from './conversations'
import { HINT_ROUTES } from './hints'
import { createSavedItems } from './saved_items'

export const area: Area = ({ now }) => ({
  routes: { ...createConversations(now).routes, ...createSavedItems(now), ...HINT_ROUTES },
})
