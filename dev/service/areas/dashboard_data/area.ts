import type { Area } from '../../area'
import { area as tasks } from '../tasks/area'
import { createDashboardRoutes } from './dashboard'
import { createHome } from './home'

export const area: Area = ({ now, use }) => {
  const home = createHome(now, use(tasks).todos)
  return { routes: { ...home.routes, ...createDashboardRoutes(now, home) } }
}
