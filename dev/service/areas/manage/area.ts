import type { Area } from '../../area'
import { createPeopleRoutes } from './people'

/** Who may do what, and how the service and its assistant are used. */
export const area: Area = ({ now }) => ({ routes: createPeopleRoutes(now) })
