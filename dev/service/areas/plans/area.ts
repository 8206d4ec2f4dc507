import type { Day } from '../../area'
import { area as messages } from '../messages/area'
import { createPlanRoutes } from './plan'
import { createPlanDesks } from './plan_desks'
import { createPlanNoteRoutes } from './plan_notes'

export function area({ now, calendar, use }: Day) {
  const { inbox } = use(messages)
  const desks = createPlanDesks(now, inbox, calendar)
  return {
    routes: { ...createPlanRoutes({ now, inbox, desks }), ...createPlanNoteRoutes(now) },
    settle: desks.settle,
  }
}
