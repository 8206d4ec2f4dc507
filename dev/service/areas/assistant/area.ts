import type { Area } from '../../area'
import { createAiRoutes } from './ai'

export const area: Area = ({ now }) => ({ routes: createAiRoutes(now) })
