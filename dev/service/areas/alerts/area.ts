import type { Area } from '../../area'
import { area as tasks } from '../tasks/area'
import { writeAlerts } from './write_alerts'

/** What the analysis site reminds people of. It has no paths of its own: these are tasks. */
export const area: Area = ({ now, amounts, use }) => {
  use(tasks).todos.add(writeAlerts(now(), amounts))
  return { routes: {} }
}
