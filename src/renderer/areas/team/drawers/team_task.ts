/** Buttons, progress and history of a task in its drawer. */
import { dateOnly, daysBetween } from '../../../../core/tools/days'
import { lookup } from '../../../../core/tools/readers'
import type { Step } from '../../../kit/step_bar.vue'
import type { Task, TrailEntry } from '../../tasks/shared/task'
import { isDropRequest } from '../supervision/board'

const isUnassigned = ({ ownerName }: Task) => ownerName === ''

/** Whether the task needs an approval (拍板) that the user can give. */
export const waitsForApproval = ({ needApproval, approved, canApprove }: Task) =>
  needApproval && !approved && canApprove

export type TeamAction =
  | 'approve'
  | 'assign'
  | 'nudge'
  | 'accept'
  | 'reject'
  | 'claim'
  | 'report'
  | 'submit'
  | 'block'
  | 'resume'
  | 'drop'
  | 'reopen'

export interface TeamButton {
  readonly key: TeamAction
  readonly label: string
}

/** The buttons at the right of the footer. 重开 is at its left edge. */
export function teamButtons(task: Task, dropRequest = isDropRequest(task)): TeamButton[] {
  const waits = waitsForApproval(task)
  const may = (action: string) => task.actions.includes(action)
  const buttons: readonly (readonly [TeamAction, string, boolean])[] = [
    ['approve', '拍板', waits],
    ['reject', '不同意', waits],
    ['assign', isUnassigned(task) ? '派单' : '改派', !waits && may('assign')],
    ['nudge', '催办', may('nudge')],
    ['accept', dropRequest ? '同意不做' : '验收', may('accept')],
    ['reject', '退回', !waits && may('reject')],
    ['claim', '接单', may('claim')],
    ['report', '回报进展', may('report') || task.canReport],
    ['submit', '提交验收', may('submit')],
    ['block', '卡住了', may('block')],
    ['resume', '继续处理', may('resume')],
    ['drop', '申请不做', may('drop')],
  ]
  return buttons.filter(([, , isShown]) => isShown).map(([key, label]) => ({ key, label }))
}

const FIRST: readonly TeamAction[] = ['approve', 'accept', 'submit', 'claim', 'assign']
/** The button to highlight, if any. */
export const primaryOf = (buttons: readonly TeamButton[]): TeamAction | null =>
  FIRST.find((wanted) => buttons.some(({ key }) => key === wanted)) ?? null

const STEPS = ['派单', '接手', '处理', '提交', '验收']
const BY_STAGE: Readonly<Record<string, number>> = {
  pool: 0,
  new: 1,
  doing: 2,
  blocked: 2,
  rejected: 2,
  check: 3,
  done: 4,
}
const BY_STATUS: Readonly<Record<string, number>> = {
  in_progress: 2,
  blocked: 2,
  dropped: 2,
  check: 3,
  done: 4,
}

function currentStep({ stage, status, reported }: Task): number {
  if (stage) return lookup(BY_STAGE, stage) ?? 0
  return status === 'in_progress' && reported ? 3 : (lookup(BY_STATUS, status) ?? 0)
}

export const teamSteps = (task: Task): Step[] =>
  STEPS.map((label, at) => {
    const now = currentStep(task)
    return { label, state: at < now ? 'finish' : at === now ? 'process' : 'default' }
  })

/**
 * How many days the task has been idle. If the service doesn't send the number, it is counted from
 * the task's last update or creation.
 */
export function idleText(task: Task, today: string): string {
  const last = dateOnly(task.updatedAt) || dateOnly(task.createdAt)
  const days = task.idleDays ?? daysBetween(last, today)
  if (days === null) return '停留天数缺数'
  const text = days <= 0 ? '今天有动作' : `${days} 天没动作`
  return task.idleDays === null ? `${text}（按最后更新时间算）` : text
}

/** Why the task was dropped, or why its owner asks to drop it. */
export function reasonOf(task: Task, dropRequest = isDropRequest(task)): string {
  const dropStep = task.trail.findLast(({ action }) => action === 'drop')
  return task.reason || (dropRequest && dropStep?.note) || ''
}

export const trailWho = ({ actorName, actor }: TrailEntry) => actorName || actor || '系统'
export const trailWhat = ({ label, action }: TrailEntry) => label || action || '动作缺数'
