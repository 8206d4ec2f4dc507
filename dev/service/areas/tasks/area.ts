/*
 * Creates one task store and passes it to the three groups of routes, so that a change made
 * through one shows in the others.
 */
import type { AreaContext } from '../../area'
import { createTodoDetailRoutes } from './todo_details'
import { createTodoStore } from './todo_store'
import { createTodoRoutes } from './todos'
import { createWorkbenchRoutes } from './workbench'

export function area({ now, amounts }: AreaContext) {
  const todos = createTodoStore(now, amounts)
  return {
    todos,
    routes: {
      ...createTodoRoutes(todos, amounts.assignFlow),
      ...createTodoDetailRoutes(now, todos),
      ...createWorkbenchRoutes(todos),
    },
  }
}
