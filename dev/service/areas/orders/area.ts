import type { Area } from '../../area'
import { createOrderRoutes } from './orders'

export const area: Area = ({ now }) => ({ routes: createOrderRoutes(now) })
