/*
 * Turns tasks from two sources into the same `CheckRow`, so that one list can show both. Board
 * items arrive parsed and are mostly copied, with texts put in for missing values. Tasks from the
 * task list also need their raw record, from which the permissions and the program's check are
 * read.
 */
import { dateOnly } from '../../../../core/tools/days'
import { validEntries, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import type { Task } from '../../tasks/shared/task'
import { allowedOf, isDropRequest, shopTextOf } from './board'
import type { Allowed, BoardItem } from './board'
import { checkProgramOf } from './program_check'
import type { ProgramCheck } from './program_check'

/** A task that waits for acceptance (验收), read from the board or from the task list. */
export interface CheckRow {
  readonly id: number
  readonly title: string
  readonly list: string
  readonly companyId: string
  readonly company: string
  readonly shopCode: string | null
  readonly shop: string
  readonly submitter: string
  readonly feedback: string
  readonly status: string
  readonly dispatchedAt: string
  readonly overdue: boolean
  readonly overdueDays: number
  /**
   * Never null: a source without a kind gives `SUBMITTED`.
   */
  readonly checkKind: string
  readonly program: ProgramCheck
  readonly actions: Allowed
}

const UNASSIGNED = '未分配'
const NO_REPORT = '尚无文字回报'
const WAITING = '待验收'
const SUBMITTED = 'submit'

/**
 * A drop request shows its reason first, then the submit note, then the placeholder; for other
 * kinds the drop reason is ignored. Labels use `||` because a missing one is an empty string,
 * whereas the notes are null.
 */
export const checkRowOfBoard = (item: BoardItem): CheckRow => ({
  id: item.id,
  title: item.title,
  list: item.module || '程序提醒',
  companyId: item.companyId,
  company: item.companyName,
  shopCode: item.shopCode,
  shop: shopTextOf(item),
  submitter: item.owner?.name ?? UNASSIGNED,
  feedback: (isDropRequest(item) ? item.dropReason : null) ?? item.submitNote ?? NO_REPORT,
  status: item.stageLabel || WAITING,
  dispatchedAt: dateOnly(item.dispatchedAt),
  overdue: item.overdue,
  overdueDays: item.overdueDays,
  checkKind: item.checkKind ?? SUBMITTED,
  program: item.program,
  actions: item.can,
})

/**
 * Converts a task from the task list. `raw` is the task as the service sent it, with the user's
 * permissions and the automatic check.
 */
export function checkRowOfTask(task: Task, raw: Rec): CheckRow {
  // Either sign is enough: the task is in the check status, or the user may set it to done.
  const mayDecide = task.status === 'check' || task.actions.includes('done')
  const checkKind = task.checkKind || SUBMITTED
  // A drop request counts as reported even without the flag. The row then just points to the
  // details, since the report's text isn't read here.
  const isReported = task.reported || isDropRequest({ checkKind })
  return {
    id: task.id,
    title: task.title,
    list: task.module || '办公待办',
    companyId: task.companyId,
    company: task.companyName,
    shopCode: task.shopCode,
    shop: shopTextOf(task),
    submitter: task.ownerName || UNASSIGNED,
    feedback: isReported ? '回报见详情' : NO_REPORT,
    status: task.statusLabel || WAITING,
    dispatchedAt: dateOnly(task.createdAt),
    overdue: task.pastDue,
    overdueDays: task.overdueDays ?? 0,
    checkKind,
    program: checkProgramOf(raw),
    actions: {
      ...allowedOf(raw.can),
      ...Object.fromEntries(validEntries(task.actions, str).map((action) => [action, true])),
      ...(mayDecide && { accept: true, reject: true }),
    },
  }
}
