/** The tasks that wait for acceptance, and their filters. */
import { nonBlank, validEntries, obj } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import type { Page } from '../../../base/model_kit/pages'
import { taskOf } from '../../tasks/shared/task'
import type { Task } from '../../tasks/shared/task'
import { checkRowOfBoard, checkRowOfTask } from '../supervision/acceptance_row'
import type { CheckRow } from '../supervision/acceptance_row'
import { groupOf } from '../supervision/board'
import type { DubanBoard } from '../supervision/board'
import type { ProgramCheck } from '../supervision/program_check'

export interface WaitingPage extends Page {
  readonly items: readonly CheckRow[]
}

/** Whether the task waits for acceptance and the user may accept it. */
const isWaiting = ({ status, reported, actions }: Task): boolean =>
  (status === 'check' || (status === 'in_progress' && reported)) && actions.includes('done')

function waitingRowOf(raw: unknown): CheckRow | null {
  const task = taskOf(raw)
  return task && isWaiting(task) ? checkRowOfTask(task, raw as Rec) : null
}

export function waitingPageOf(data: unknown): WaitingPage | null {
  const page = obj(data)
  if (!Array.isArray(page?.items)) return null
  return {
    items: validEntries(page.items, waitingRowOf),
    next: nonBlank(page.next_cursor),
  }
}

const CHECK = 'check'

/**
 * Merges the waiting tasks of the supervision board and the task list. The board's rows have more
 * details, so they come first and replace the list's rows.
 */
export function waitingRows(
  board: DubanBoard | null,
  page: WaitingPage | null,
): readonly CheckRow[] {
  const rows = new Map(groupOf(board, CHECK).map((item) => [item.id, checkRowOfBoard(item)]))
  for (const row of page?.items ?? []) if (!rows.has(row.id)) rows.set(row.id, row)
  return [...rows.values()]
}

type Ids = ReadonlySet<number>

/** Makes a function that removes accepted or rejected tasks from the board. */
export const boardWithout =
  (ids: Ids) =>
  (board: DubanBoard): DubanBoard => ({
    ...board,
    focus: board.focus.map((group) =>
      group.key === CHECK
        ? { ...group, items: group.items.filter(({ id }) => !ids.has(id)) }
        : group,
    ),
  })
export const pageWithout =
  (ids: Ids) =>
  (page: WaitingPage): WaitingPage => ({
    ...page,
    items: page.items.filter(({ id }) => !ids.has(id)),
  })

export const ALL_LISTS = ''

export interface WaitingFilter {
  /** The name of a list, or `ALL_LISTS`. */
  readonly list: string
  readonly keyword: string
}

export function filterRows(rows: readonly CheckRow[], { list: name, keyword }: WaitingFilter) {
  const text = keyword.trim()
  return rows.filter(
    (row) =>
      (name === ALL_LISTS || row.list.trim() === name) &&
      [row.title, row.list, row.shop, row.submitter, row.feedback].join(' ').includes(text),
  )
}

export const statusOf = ({ overdue, status }: CheckRow): string => (overdue ? '已逾期' : status)

/** The result of the automatic check with its figures, or 暂时没有 if there is none. */
export const programText = ({ known, label, detail }: ProgramCheck, separator: string): string =>
  known ? [label, detail].filter(Boolean).join(separator) : '暂时没有'
