import type { Day } from '../../area'
import { createTodoBook } from './todo_book'
import { createTodoDetailRoutes } from './todo_details'
import { createTodoRoutes } from './todos'
import { createWorkbenchRoutes } from './workbench'

export function area({ now, work }: Day) {
  const todos = createTodoBook(now, work)
  return {
    todos,
    routes: {
      ...createTodoRoutes(todos, work.assignFlow),
      ...createTodoDetailRoutes(now, todos),
      ...createWorkbenchRoutes(todos),
    },
  }
}
