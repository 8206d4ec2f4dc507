import { obj } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import type { TodoApi } from '../../tasks/shared/todo_api'

/**
 * Returns a check to run right before a task is assigned. The check returns a warning if the task
 * has a new owner, but only once per change: the user can then assign the task anyway.
 */
export function createOwnerCheck(todos: Pick<TodoApi, 'get'>, id: number, owner = '') {
  let known = owner
  return async (): Promise<string | null> => {
    const { data } = await todos.get(id)
    const name = text(obj(obj(data)?.owner)?.name)
    if (name === '' || name === known) return null
    known = name
    return `${name}刚接手这件；还要派给别人，就再确认一次`
  }
}
