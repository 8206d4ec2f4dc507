/** Selects, sorts, counts and filters single tasks (单件任务): those that belong to no daily list. */
import { isOneOf, lookup } from '../../../../core/tools/readers'
import { canDo, canSubmit, isUrgent, taskNumber } from '../shared/task'
import type { Task, TaskPage } from '../shared/task'
import { tierRank } from '../shared/tiers'
import { searchedText } from '../task_list/task_list'

export const SOURCES = [
  { value: 'oa', label: '办公' },
  { value: 'chat', label: 'AI经营助手' },
  { value: 'biz', label: '经营' },
] as const

/** Excludes tasks with rows, and business tasks (`biz`) unless they are AI execution orders. */
const isSingle = ({ hasRows, aiExec, source }: Task) =>
  !hasRows && (aiExec || source === 'oa' || source === 'chat')

/** Merges the sources. A duplicate keeps its first position and takes the later data. */
export function singleTasksOf(sources: readonly TaskPage[]): TaskPage {
  const tasks = new Map<number, Task>()
  for (const { items } of sources)
    for (const task of items) if (isSingle(task)) tasks.set(task.id, task)
  return { items: [...tasks.values()], total: tasks.size, counts: {}, next: null }
}

/** Sorts by tier, with overdue tasks first in each tier. */
export function sortByTier(tasks: readonly Task[]): Task[] {
  const places: Task[][] = []
  for (const task of tasks) (places[tierRank(task) * 2 + (task.overdue ? 0 : 1)] ??= []).push(task)
  return places.flat()
}

const isCounted = isOneOf(['open', 'in_progress', 'check', 'blocked'] as const)

export function countsOf(tasks: readonly Task[]) {
  const counts = { open: 0, in_progress: 0, check: 0, blocked: 0, overdue: 0, urgent: 0 }
  for (const task of tasks) {
    if (isCounted(task.status)) counts[task.status] += 1
    if (task.overdue) counts.overdue += 1
    if (isUrgent(task)) counts.urgent += 1
  }
  return { all: tasks.length, ...counts }
}

export type TaskCounts = ReturnType<typeof countsOf>

/** The date of the latest change; null if there are no tasks or one of them has no date. */
export function changedOn(tasks: readonly Task[]): string | null {
  let last: string | null = null
  for (const { updatedAt } of tasks) {
    if (!updatedAt) return null
    if (last === null || updatedAt > last) last = updatedAt
  }
  return last?.slice(0, 10) ?? null
}

export const NO_FILTER = {
  status: '',
  urgency: '',
  tier: '',
  source: '',
  due: '',
  keyword: '',
}

export function filterTasks(
  tasks: readonly Task[],
  { keyword, due, ...exact }: typeof NO_FILTER,
  shopOf: (task: Task) => string,
): readonly Task[] {
  const text = keyword.trim()
  const fields = (Object.keys(exact) as (keyof typeof exact)[]).filter((field) => exact[field])
  return tasks.filter(
    (task) =>
      fields.every((field) => task[field] === exact[field]) &&
      (!due || task.overdue) &&
      (!text || (searchedText(task) + shopOf(task) + taskNumber(task)).includes(text)),
  )
}

const STATUS_LABELS: Readonly<Record<string, string>> = {
  open: '待接单',
  check: '待验收',
  blocked: '阻塞',
  done: '已完成',
  dropped: '不做',
}

export const statusOf = ({ status }: Task): string => lookup(STATUS_LABELS, status) ?? '进行中'

/** The label of the status tag: 已逾期 takes precedence over the status. */
export const statusTagOf = (task: Task): string => (task.overdue ? '已逾期' : statusOf(task))

export interface StepRights {
  readonly readOnly: boolean
  /** Whether the user can open the task detail. */
  readonly canOpen: boolean
  readonly canAskAi: boolean
}

/** Actions that advance a task, unlike 阻塞 or 改派. */
const FORWARD: readonly string[] = ['claim', 'report', 'submit', 'resume']

/** The actions of a task. The first one is a button in its row, the rest are in its 更多 menu. */
export function stepsOf(task: Task, { readOnly, canOpen, canAskAi }: StepRights) {
  const may = (action: string) => !readOnly && canDo(task, action)
  const steps = (
    [
      ['claim', '接单', may('claim')],
      ['report', '回报', !readOnly && task.canReport],
      ['submit', '提交', !readOnly && canSubmit(task)],
      ['open', '打开', canOpen],
      ['resume', '继续处理', may('resume')],
      ['block', '阻塞', may('block')],
      ['drop', '申请不做', may('drop')],
      ['assign', '改派', may('assign')],
      ['ai', '问 AI', canAskAi],
    ] as const
  ).flatMap(([key, label, isOffered]) => (isOffered ? [{ key, label }] : []))
  const first =
    steps.find(({ key }) => FORWARD.includes(key)) ?? steps.find(({ key }) => key === 'open')
  return first ? [first, ...steps.filter((step) => step !== first)] : steps
}
