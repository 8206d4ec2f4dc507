import type { Area } from '../../area'
import { area as tasks } from '../tasks/area'
import { createDubanRoutes } from './duban'
import { createShopOwnerRoutes } from './shop_owners'

export const area: Area = ({ now, use }) => {
  const { todos } = use(tasks)
  return { routes: { ...createDubanRoutes(now, todos), ...createShopOwnerRoutes(todos) } }
}
