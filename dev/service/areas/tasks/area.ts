import type { Day } from '../../area'
import { createTodoBook } from './todo_book'
import { createTodoDetailRoutes } from './todo_details'
import { createTodoRoutes } from './todos'

export function area({ now }: Day) {
  const todos = createTodoBook(now)
  return {
    todos,
    routes: { ...createTodoRoutes(todos), ...createTodoDetailRoutes(now, todos) },
  }
}
