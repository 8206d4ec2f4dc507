import type { Area } from '../../area'
import { createOpinionRoutes } from './opinions'
import { createThemeBook } from './theme_book'
import { createThemeRoutes } from './themes'

export const area: Area = ({ now }) => {
  const book = createThemeBook(now)
  return { routes: { ...createThemeRoutes(now, book), ...createOpinionRoutes(now, book) } }
}
