import type { Area } from '../../area'
import { area as tasks } from '../tasks/area'
import { writeAlerts } from './write_alerts'

/** Reminders from the analysis site. They are tasks, so this area has no routes. */
export const area: Area = ({ now, amounts, use }) => {
  use(tasks).todos.add(writeAlerts(now(), amounts))
  return { routes: {} }
}
