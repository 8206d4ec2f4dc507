import type { AreaContext } from '../../area'
import { area as messages } from '../messages/area'
import { area as plans } from '../plans/area'
import { createAiUsageRoutes } from './ai_usage'
import { createConfigRoutes } from './config'
import { createDeliveryRoutes } from './delivery'
import { createOplogRoutes } from './oplog'
import { createPeople } from './people'
import { createPrivacyRoutes } from './privacy'
import { createQuoteRoutes } from './quotes'
import { createTeamStatsRoutes } from './team_stats'
import { usageRoutes } from './usage'

/** Administration: people and their permissions, settings, logs and usage statistics. */
export function area({ now, use }: AreaContext) {
  const people = createPeople(now)
  return {
    mayUpload: people.mayUpload,
    routes: {
      ...people.routes,
      ...createDeliveryRoutes(now, use(messages).inbox),
      ...usageRoutes,
      ...createAiUsageRoutes(now),
      ...createOplogRoutes(now),
      ...createConfigRoutes(now),
      ...createPrivacyRoutes(now),
      ...createQuoteRoutes(now),
      ...createTeamStatsRoutes({ now, ...use(plans) }),
    },
  }
}
