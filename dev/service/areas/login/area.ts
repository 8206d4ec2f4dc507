import type { Area } from '../../area'
import { createAccountRoutes } from './account'
import { createAuthRoutes } from './auth'

export const area: Area = ({ now, logins }) => ({
  routes: { ...createAuthRoutes(logins, now), ...createAccountRoutes(now) },
})
