/** A daily list, and the work on its rows. */
import type { Company, Shop } from '../../data/companies'
import type { Colleague } from '../../data/staff'
import { isEnded } from '../tasks/todo'
import type { Status, Tier, Todo, TodoRow } from '../tasks/todo'
import type { Mark, Theme } from './samples/theme_kinds'

/**
 * Work on a row of a list: a separate task, a row of a task, or a row of an earlier day without a
 * task.
 */
export interface Work {
  readonly id: number
  readonly rule: string
  readonly action: string
  readonly todo: Todo | null
  readonly row: TodoRow | null
}

export interface ThemeRow {
  readonly id: number
  readonly name: string
  readonly shop: Shop
  readonly columns: Readonly<Record<string, string | number>>
  readonly sections: Readonly<Record<string, string>>
  readonly mark: Mark
  readonly tier: Tier
  readonly score: number
  readonly due: string
  readonly works: readonly Work[]
}

export interface ThemeList {
  readonly id: number
  readonly theme: Theme
  readonly company: Company
  readonly day: string
  readonly rows: readonly ThemeRow[]
}

export const statusOf = ({ todo, row }: Work): Status => row?.status ?? todo?.status ?? 'done'

export const ownerOf = ({ todo, row }: Work): Colleague | null => row?.owner ?? todo?.owner ?? null

/** Whether the work is blocked until the list is confirmed. */
export const isWaiting = ({ todo, row }: Work) =>
  row !== null && !isEnded(row) && todo?.unapproved === true

export const isOver = (work: Work) => isEnded({ status: statusOf(work) })

/** The status of the row's first open piece of work. Without open work, it is done or dropped. */
export function rowStatus({ works }: ThemeRow): Status {
  const open = works.filter((work) => !isOver(work)).map(statusOf)
  const [first = works.some((work) => statusOf(work) === 'done') ? 'done' : 'dropped'] = open
  return first
}
