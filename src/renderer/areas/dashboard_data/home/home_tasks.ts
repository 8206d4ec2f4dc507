/** Reads a list of tasks. Valid ones stay as the service sent them, all others are dropped. */
import { count, nonBlank, isObj, num, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { listOf } from '../../../../core/tools/shapes'

export interface TaskList {
  readonly items: readonly Rec[]
  /** The length of the full list, which may have more tasks than `items`. */
  readonly total: number
}

const readTask = (task: unknown): Rec | null =>
  isObj(task) &&
  num(task.id) !== null &&
  nonBlank(task.title) !== null &&
  str(task.status) !== null &&
  Array.isArray(task.actions)
    ? task
    : null

export function parseTaskList(response: unknown, max = 5): TaskList | null {
  const items = isObj(response) ? listOf(readTask, max)(response.items) : null
  if (!isObj(response) || items === null) return null
  return Object.freeze({ items, total: Math.max(items.length, count(response.total)) })
}
