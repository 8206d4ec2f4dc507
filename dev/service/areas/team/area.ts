/*
 * Creates one `supervised` object on the store of the tasks area and shares it between the
 * supervision and score routes, so both select work in the same way, while the shop owner routes
 * use the store directly.
 */
import type { Area } from '../../area'
import { area as tasks } from '../tasks/area'
import { createDubanRoutes } from './duban'
import { createScoreRoutes } from './scores'
import { createShopOwnerRoutes } from './shop_owners'
import { createSupervised } from './supervised'

export const area: Area = ({ now, amounts, use }) => {
  const { todos } = use(tasks)
  const supervised = createSupervised(now, todos)
  return {
    routes: {
      ...createDubanRoutes(now, todos, supervised),
      ...createScoreRoutes(now, supervised, amounts.assignFlow),
      ...createShopOwnerRoutes(now, todos),
    },
  }
}
