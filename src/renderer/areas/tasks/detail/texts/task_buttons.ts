/** The action buttons of a task, and the reasons why it can't be submitted or accepted. */
import type { TaskActionKind } from '../../action/action_fields'
import { canCheck, canDo, canSubmit } from '../../shared/task'
import type { Task } from '../../shared/task'

export interface TaskButton {
  readonly kind: TaskActionKind
  readonly label: string
  /** Why the button is disabled for a read-only user. */
  readonly readOnly: string
  /** Whether this is the main action, the only filled button. */
  readonly isMain: boolean
}

type Condition = (task: Task, isManager: boolean) => boolean
const granted =
  (action: string): Condition =>
  (task) =>
    canDo(task, action)
const accepts: Condition = (task, isManager) => isManager && canCheck(task)
const settlesSync: Condition = ({ syncState }, isManager) => isManager && syncState === 'pending'

const BUTTONS: readonly (readonly [TaskActionKind, label: string, verb: string, Condition])[] = [
  ['claim', '接单', '接单', granted('claim')],
  ['report', '回报进展', '回报', ({ canReport }) => canReport],
  ['submit', '提交验收', '提交', canSubmit],
  ['resume', '继续处理', '继续处理', granted('resume')],
  ['accept', '验收通过', '验收', accepts],
  ['reject', '退回重做', '退回', accepts],
  ['approve', '批准，派给运营', '批准', ({ canApprove }) => canApprove],
  ['block', '阻塞', '办理', granted('block')],
  ['drop', '申请不做', '办理', granted('drop')],
  ['assign', '改派', '办理', granted('assign')],
  ['reopen', '重新打开', '办理', granted('reopen')],
  ['sync-effective', '人工接管 · 已生效', '办理', settlesSync],
  ['sync-rejected', '人工接管 · 没生效', '办理', settlesSync],
]

/**
 * The first of these that is available is the main action. Decisions that others wait for come
 * first.
 */
const MAIN: readonly TaskActionKind[] = ['approve', 'accept', 'claim', 'resume', 'report', 'submit']

export function taskButtons(task: Task, isManager: boolean): TaskButton[] {
  const shown = BUTTONS.filter(([, , , isShown]) => isShown(task, isManager))
  const main = MAIN.find((kind) => shown.some(([each]) => each === kind))
  return shown.map(([kind, label, verb]) => ({
    kind,
    label,
    readOnly: `只读视角，不能${verb}`,
    isMain: kind === main,
  }))
}

/** Why the user can't submit the task for acceptance; null if they can. */
export function submitDisabledReason(task: Task): string | null {
  if (canSubmit(task)) return null
  if (!task.ownerIsMe) return '只有负责人能提交验收'
  if (task.reported) return '已经提交过了，等验收'
  if (task.hasRows) return '这件任务按行办理，请在下面逐行提交'
  const isWorkedOn = task.status === 'open' || task.status === 'in_progress'
  return isWorkedOn ? '现在还不能提交验收' : '这件任务不在办理中'
}

/** Why the user can't accept the task; null if they can. */
export function acceptDisabledReason(task: Task, isManager: boolean): string | null {
  if (accepts(task, isManager)) return null
  if (!isManager) return '只有负责人或老板能验收'
  const isHandedIn = task.status === 'check' || task.reported
  return isHandedIn ? '现在还不能验收' : '还没人提交验收'
}
