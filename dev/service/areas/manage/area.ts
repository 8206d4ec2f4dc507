import type { Area } from '../../area'
import { createAiUsageRoutes } from './ai_usage'
import { createPeopleRoutes } from './people'
import { usageRoutes } from './usage'

/** Who may do what, and how the service and its assistant are used. */
export const area: Area = ({ now }) => ({
  routes: { ...createPeopleRoutes(now), ...usageRoutes, ...createAiUsageRoutes(now) },
})
