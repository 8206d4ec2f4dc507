import type { Area } from '../../area'
import { area as tasks } from '../tasks/area'
import { createDubanRoutes } from './duban'

export const area: Area = ({ now, use }) => ({ routes: createDubanRoutes(now, use(tasks).todos) })
