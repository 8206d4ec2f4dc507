import type { Day } from '../../area'
import { createTodoBook } from './todo_book'
import { createTodoDetailRoutes } from './todo_details'
import { createTodoRoutes } from './todos'
import { createWorkbenchRoutes } from './workbench'

export function area({ now, amounts }: Day) {
  const todos = createTodoBook(now, amounts)
  return {
    todos,
    routes: {
      ...createTodoRoutes(todos, amounts.assignFlow),
      ...createTodoDetailRoutes(now, todos),
      ...createWorkbenchRoutes(todos),
    },
  }
}
