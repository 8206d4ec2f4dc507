import type { Day } from '../../area'
import { area as messages } from '../messages/area'
import { createDayNotes } from './day_notes'
import { createMemberRoutes } from './members'
import { createPlanRoutes } from './plan'
import { createPlanDesks } from './plan_desks'
import { createPlanNoteRoutes } from './plan_notes'

export function area({ now, calendar, use }: Day) {
  const { inbox } = use(messages)
  const desks = createPlanDesks(now, inbox, calendar)
  const notes = createDayNotes(now)
  return {
    routes: {
      ...createPlanRoutes({ now, inbox, desks }),
      ...createPlanNoteRoutes(now),
      ...notes.routes,
      ...createMemberRoutes({ now, desks, notes }),
    },
    settle: desks.settle,
  }
}
