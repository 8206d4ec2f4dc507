/** Counts, stages and filters of the tasks that the user assigned to others. */
import { dateOnly } from '../../../../core/tools/days'
import { num } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { taskNumber } from '../shared/task'
import type { Task, TaskPage } from '../shared/task'
import { MISSING } from '../task_list/list_texts'
import { searchedText } from '../task_list/task_list'

/**
 * Key of the one stage without statuses. The texts compare with it to hide the stage and to leave
 * out its overdue count.
 */
export const CLOSED = 'closed'

/** Stages of the tasks. 已闭环 has no count: ended tasks are on another screen. */
const STAGES = [
  { key: 'wait', label: '等待接手', statuses: ['open'], hint: '没人接要改派' },
  { key: 'doing', label: '进行中', statuses: ['in_progress', 'blocked'], hint: '按期限盯' },
  { key: 'check', label: '待验收', statuses: ['check'], hint: '按期限盯' },
  { key: CLOSED, label: '已闭环', statuses: [], hint: '不用再管' },
] as const

/** Null for a missing or negative count. */
const countOf = (value: unknown): number | null => {
  const count = num(value)
  return count !== null && count >= 0 ? count : null
}

/** Null if either count is missing. */
const addCount = (a: number | null, b: number | null) => (a === null || b === null ? null : a + b)

/**
 * No statuses give null, because a sum of 0 would claim that nothing has ended. One missing count
 * makes the whole sum null: 2 in progress and an unknown number blocked isn't shown as 2.
 */
const sumOf = (counts: Rec, statuses: readonly string[]): number | null =>
  statuses.length === 0
    ? null
    : statuses.map((status) => countOf(counts[status])).reduce(addCount, 0)

export interface Stage {
  readonly key: string
  readonly label: string
  readonly hint: string
  readonly count: number | null
  /** Null for 已闭环, and if not all tasks have loaded. */
  readonly overdue: number | null
}

export interface Progress {
  readonly all: number | null
  /**
   * The service's own total, not the sum of the stages, so it stands even if the list is
   * incomplete.
   */
  readonly overdue: number | null
  readonly stages: readonly Stage[]
}

/**
 * Without a page the counts are null, not 0, so a list that hasn't loaded doesn't look empty.
 */
export function progressOf(page: TaskPage | null): Progress {
  const items = page?.items ?? []
  const counts: Rec = page?.counts ?? {}
  const all = sumOf(counts, ['open', 'in_progress', 'blocked', 'check'])
  // With 6 of 7 tasks loaded, the absent one might be overdue, so no stage may state a number.
  // More items than counted are accepted.
  const isComplete = all !== null && items.length >= all
  return {
    all,
    overdue: countOf(counts.overdue),
    stages: STAGES.map(({ key, label, hint, statuses }) => {
      // Counted from the loaded tasks, as only one overdue number for all stages is read from the
      // counts.
      const late = items.filter(
        ({ status, overdue }) => overdue && statuses.some((each) => each === status),
      )
      return {
        key,
        label,
        hint,
        count: sumOf(counts, statuses),
        overdue: isComplete && key !== CLOSED ? late.length : null,
      }
    }),
  }
}

export const sentOn = ({ createdAt }: Task): string => dateOnly(createdAt) || MISSING

/**
 * Empty strings set no limit in filterTasks.
 */
export const NO_FILTER = { status: '', keyword: '' }

export function filterTasks(
  tasks: readonly Task[],
  stage: string,
  { status, keyword }: typeof NO_FILTER,
): readonly Task[] {
  // A stage that isn't listed, such as "all", gives undefined and lets every status through. 已闭环
  // gives an empty list and lets none through, so the two must not be merged into one fallback.
  const statuses: readonly string[] | undefined = STAGES.find(({ key }) => key === stage)?.statuses
  const text = keyword.trim()
  return tasks.filter(
    (task) =>
      (statuses?.includes(task.status) ?? true) &&
      (!status || task.status === status) &&
      (!text || (searchedText(task) + taskNumber(task)).includes(text)),
  )
}
