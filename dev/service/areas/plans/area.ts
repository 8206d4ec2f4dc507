/*
 * Assembles the plan routes around one set of stores and notes, so that the member routes work on
 * the same data as each person's own routes. The inbox comes from the messages area and is shared
 * with the stores and the plan routes.
 */
import type { AreaContext } from '../../area'
import type { Viewer } from '../../calls'
import { area as messages } from '../messages/area'
import { createDayNotes } from './day_notes'
import { createMemberRoutes } from './members'
import { createPlanRoutes } from './plan'
import { createPlanGoalRoutes } from './plan_goals'
import { createPlanRules } from './plan_rules'
import { createPlanStores } from './plan_stores'
import { createShiftRoutes } from './shifts'

export function area({ now, calendar, use }: AreaContext) {
  const { inbox } = use(messages)
  const stores = createPlanStores(now, inbox, calendar)
  const notes = createDayNotes(now)
  const rules = createPlanRules(now, stores)
  return {
    stores,
    notes,
    routes: {
      ...createPlanRoutes({ now, inbox, stores }),
      ...createPlanGoalRoutes(now),
      ...createShiftRoutes(now),
      ...rules.routes,
      ...notes.routes,
      ...createMemberRoutes({ now, stores, notes }),
    },
    settle(viewer: Viewer) {
      // The rules go first, so that whatever they put into the stores is already there when the
      // stores settle.
      rules.settle(viewer)
      stores.settle(viewer)
    },
  }
}
