/** Unassigned tasks, and the people who can take them. */
import { nonBlank, validEntries, num, obj, str } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import type { Page } from '../../../base/model_kit/pages'
import { poolTasksOf } from '../supervision/board'
import type { PersonRow, PoolTask } from '../supervision/board'
import { shopKeyOf } from '../supervision/team_texts'

/** Whether the task still needs approval (拍板). */
export const isUndecided = ({ needApproval, approved }: PoolTask) => needApproval && !approved
/** Whether the user can assign the task only after its approval. Some users needn't wait. */
export const waitsForBoss = (task: PoolTask) =>
  isUndecided(task) && !task.actions.includes('assign')

export interface PoolPage extends Page {
  readonly items: readonly PoolTask[]
  /** The number of all tasks, as counted by the service; null if unknown. */
  readonly total: number | null
}

export function poolPageOf(data: unknown): PoolPage | null {
  const page = obj(data)
  return Array.isArray(page?.items)
    ? { items: poolTasksOf(page.items), total: num(page.total), next: nonBlank(page.next_cursor) }
    : null
}

/** Returns a function that removes the tasks with these ids from the loaded list. */
export function poolWithout(ids: ReadonlySet<number>) {
  return (page: PoolPage): PoolPage => {
    const items = page.items.filter(({ id }) => !ids.has(id))
    const removed = page.items.length - items.length
    return { ...page, items, total: page.total === null ? null : page.total - removed }
  }
}

const readAssignee = shape(
  { id: num, name: str },
  {
    companyId: (value) => (num(value) === null ? text(value) : String(value)),
    roles: (value) => validEntries(value, str),
  },
)
export type Assignee = Accepted<typeof readAssignee>

export const assigneesOf = (data: unknown): Assignee[] | null =>
  Array.isArray(obj(data)?.items) ? validEntries(obj(data)?.items, readAssignee) : null

/** A person who can take tasks, with their workload. A count is null if unknown. */
export interface Candidate extends Assignee {
  readonly doing: number | null
  readonly overdue: number | null
  readonly check: number | null
}

const ASSIGNABLE_ROLES = ['运营', '客服']

export function candidatesOf(
  assignees: readonly Assignee[],
  rows: readonly PersonRow[],
  company: string,
): Candidate[] {
  const byId = new Map(rows.map((row) => [row.id, row]))
  return assignees
    .filter(({ companyId }) => !company || companyId === company)
    .filter(({ roles }) => roles.some((role) => ASSIGNABLE_ROLES.includes(role)))
    .map((person) => {
      const { doing = null, overdue = null, check = null } = byId.get(person.id) ?? {}
      return { ...person, doing, overdue, check }
    })
}

export const NO_FILTER = {
  /** The shop's key, as returned by `shopKeyOf`; empty for all shops. */
  shop: '',
  /** The name of a list; empty for all lists. */
  list: '',
  keyword: '',
}
export type PoolFilter = typeof NO_FILTER

export function filterTasks(tasks: readonly PoolTask[], { shop, list, keyword }: PoolFilter) {
  const text = keyword.trim()
  return tasks.filter(
    (task) =>
      (!shop || shopKeyOf(task) === shop) &&
      (!list || task.module === list) &&
      [task.title, task.shopName, task.shopCode, task.module].join(' ').includes(text),
  )
}
