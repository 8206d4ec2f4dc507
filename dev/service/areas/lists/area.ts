/*
 * Writes the sample lists once, when the area is created, and adds their tasks to the store of the
 * tasks area. The three groups of routes share one theme store built from these lists.
 */
import type { Area } from '../../area'
import { area as tasks } from '../tasks/area'
import { createOpinionRoutes } from './opinions'
import { writeLists } from './samples/write_lists'
import { createThemeStore } from './theme_store'
import { createThemeWorkRoutes } from './theme_work'
import { createThemeRoutes } from './themes'

export const area: Area = ({ now, amounts, use }) => {
  const { todos } = use(tasks)
  const written = writeLists(now(), amounts)
  todos.add(written.todos)
  const themes = createThemeStore(written.lists)
  return {
    routes: {
      ...createThemeRoutes(now, themes),
      ...createThemeWorkRoutes(themes, todos),
      ...createOpinionRoutes(now, themes),
    },
  }
}
