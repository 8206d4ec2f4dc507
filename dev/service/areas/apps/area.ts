/*
 * Joins the routes for suggestions and product selection, which share one clock.
 */
import type { Area } from '../../area'
import { createSelectionRoutes } from './selection'
import { createSuggestionRoutes } from './suggestions'

export const area: Area = ({ now }) => ({
  routes: { ...createSuggestionRoutes(now), ...createSelectionRoutes(now) },
})
