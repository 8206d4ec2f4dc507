import type { Day } from '../../area'
import type { Viewer } from '../../calls'
import { area as messages } from '../messages/area'
import { createDayNotes } from './day_notes'
import { createMemberRoutes } from './members'
import { createPlanRoutes } from './plan'
import { createPlanDesks } from './plan_desks'
import { createPlanGoalRoutes } from './plan_goals'
import { createPlanRules } from './plan_rules'
import { createShiftRoutes } from './shifts'

export function area({ now, calendar, use }: Day) {
  const { inbox } = use(messages)
  const desks = createPlanDesks(now, inbox, calendar)
  const notes = createDayNotes(now)
  const rules = createPlanRules(now, desks)
  return {
    desks,
    notes,
    routes: {
      ...createPlanRoutes({ now, inbox, desks }),
      ...createPlanGoalRoutes(now),
      ...createShiftRoutes(now),
      ...rules.routes,
      ...notes.routes,
      ...createMemberRoutes({ now, desks, notes }),
    },
    settle(viewer: Viewer) {
      rules.settle(viewer)
      desks.settle(viewer)
    },
  }
}
