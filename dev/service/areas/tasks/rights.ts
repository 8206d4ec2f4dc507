/** Who may do what with a task. */
import { lookup } from '../../../../src/core/tools/readers'
import type { Viewer } from '../../calls'
import { isRowReady } from './rows/row_changes'
import type { RowAction } from './rows/row_changes'
import { isEnded } from './todo'
import type { Todo, TodoRow } from './todo'
import { isReady, STEPS } from './todo_steps'

/** The messages for people who may not take a step. The keys name those who may. */
export const REFUSAL_TEXTS = {
  anybody: '这件事已经有人接了',
  owner: '只有负责人能这样做',
  doer: '只有负责人能这样做',
  giver: '只有派单人和公司负责人能这样做',
  supervisor: '只有公司负责人和总部能这样做',
}

export const supervises = ({ role }: Viewer) =>
  role === 'hq' || role === 'branch_boss' || role === 'platform_admin'

/** Whether the person owns the task or one of its rows. */
export const isMine = ({ self }: Viewer, { owner, rows }: Todo) =>
  owner?.id === self.id || rows.some((row) => row.owner?.id === self.id)

export const isGiver = ({ self }: Viewer, { createdBy }: Todo) => createdBy.id === self.id

export function hasRight(viewer: Viewer, todo: Todo, action: string) {
  const who = lookup(STEPS, action)?.who
  if (who === 'anybody') return todo.owner === null || isMine(viewer, todo)
  if (who === 'owner') return isMine(viewer, todo)
  if (who === 'giver' && isGiver(viewer, todo)) return true
  return supervises(viewer) || (who === 'doer' && isMine(viewer, todo))
}

export const mayDo = (viewer: Viewer, todo: Todo, action: string) =>
  isReady(todo, action) && hasRight(viewer, todo, action)

/**
 * The actions that the person is offered for a task. Supervisors can also skip a task and submit
 * other people's tasks, but the client offers this only in the daily lists.
 */
export function actionsOf(viewer: Viewer, todo: Todo) {
  const actions = Object.keys(STEPS).filter(
    (action) =>
      action !== 'skip' &&
      (action !== 'submit' || isMine(viewer, todo)) &&
      mayDo(viewer, todo, action),
  )
  return actions.includes('accept') ? [...actions, 'done'] : actions
}

export const mayChangeRow = (viewer: Viewer, todo: Todo, row: TodoRow, action: RowAction) =>
  supervises(viewer) || (action === 'handle' && (row.owner ?? todo.owner)?.id === viewer.self.id)

/**
 * Whether a task's rows can be changed. Until the task is approved, rows can only be skipped. No
 * row can be changed after the task has ended, or while a request to drop it is undecided.
 */
export const rowsCanChange = (todo: Todo, action?: RowAction) =>
  !isEnded(todo) && (!todo.unapproved || action === 'skip') && todo.checking !== 'drop'

export const rowActionsOf = (viewer: Viewer, todo: Todo, row: TodoRow) =>
  (['handle', 'accept', 'reject'] as const).filter(
    (action) =>
      rowsCanChange(todo) && isRowReady(row, action) && mayChangeRow(viewer, todo, row, action),
  )
