import type { Area } from '../../area'
import { area as messages } from '../messages/area'
import { area as plans } from '../plans/area'
import { createAiUsageRoutes } from './ai_usage'
import { createConfigRoutes } from './config'
import { createDeliveryRoutes } from './delivery'
import { createOplogRoutes } from './oplog'
import { createPeopleRoutes } from './people'
import { createPrivacyRoutes } from './privacy'
import { createQuoteRoutes } from './quotes'
import { createTeamStatsRoutes } from './team_stats'
import { usageRoutes } from './usage'

/** Who may do what, and how the service and its assistant are used. */
export const area: Area = ({ now, use }) => ({
  routes: {
    ...createPeopleRoutes(now),
    ...createDeliveryRoutes(now, use(messages).inbox),
    ...usageRoutes,
    ...createAiUsageRoutes(now),
    ...createOplogRoutes(now),
    ...createConfigRoutes(now),
    ...createPrivacyRoutes(now),
    ...createQuoteRoutes(now),
    ...createTeamStatsRoutes({ now, ...use(plans) }),
  },
})
