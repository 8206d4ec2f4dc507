import type { Area } from '../../area'
import { createSuggestionRoutes } from './suggestions'

export const area: Area = ({ now }) => ({ routes: createSuggestionRoutes(now) })
