/** How an ended task was closed, and the verdicts of its rechecks (回查): whether it has helped. */
import { addDays, dateOnly } from '../../../../core/tools/days'
import { DASH } from '../../../../core/tools/numbers'
import { isObj, validEntries, num, obj, lookup } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { textByStatus } from '../../../base/requests/status_text'
import type { Step } from '../../../kit/step_bar.vue'
import type { Task, TrailEntry } from '../shared/task'

export const RECHECK_TRUNCATED_TEXT = '只统计最近 20 件'
/**
 * Serves both as a label that the service may send and as the cell text for a recheck that is due
 * without a verdict.
 */
const WAITING = '待回查'

/**
 * One recheck as read from the service. A day can have several nodes, whose verdicts
 * `recheckCellOf` merges.
 */
export interface RecheckNode {
  readonly day: number | null
  readonly dueDate: string
  /** The verdict; empty until the recheck has taken place. */
  readonly label: string
}

const nodeOf = (raw: unknown): RecheckNode | null => {
  if (!isObj(raw)) return null
  // The label wins over the verdict code, which is read only if the label is empty. 待回查 is then
  // stored as an empty label, so that `judged` needs a single test for "no verdict yet".
  const label = text(raw.verdict_label) || text(raw.verdict)
  return Object.freeze({
    day: num(raw.recheck_day) ?? num(raw.day),
    dueDate: dateOnly(raw.due_date),
    label: label === WAITING ? '' : label,
  })
}

export const recheckNodesOf = (response: unknown): RecheckNode[] =>
  validEntries(obj(response)?.nodes, nodeOf)

export interface RecheckTask {
  readonly id: number
  /** The day on which the task ended; empty if unknown. */
  readonly doneAt: string
  readonly nodes: readonly RecheckNode[]
}

/**
 * Labels and codes are compared exactly, so a new spelling from the service counts as 无法判断 until
 * it is added here.
 */
const EFFECTIVE = ['见效', '有效', 'effective']
const INEFFECTIVE = ['未见效', '没效果', '变差', 'no_effect', 'worse']

/**
 * An empty label would also end up as 无法判断, so nodes must pass through `judged` first.
 */
function verdictOf({ label }: RecheckNode): '见效' | '未见效' | '无法判断' {
  if (EFFECTIVE.includes(label)) return '见效'
  return INEFFECTIVE.includes(label) ? '未见效' : '无法判断'
}

const judged = (nodes: readonly RecheckNode[]) => nodes.filter(({ label }) => label !== '')

/** The text in the column of one recheck day: the verdict, or whether the recheck is due. */
export function recheckCellOf({ doneAt, nodes }: RecheckTask, day: number, today: string): string {
  const ofDay = nodes.filter((node) => node.day === day)
  // Verdicts are compared after they have been unified: 有效 and effective make one 见效, while 见效 and
  // 变差 make two entries and so 多条结论.
  const verdicts = new Set(judged(ofDay).map(verdictOf))
  if (verdicts.size > 0) return verdicts.size === 1 ? ([...verdicts][0] ?? '') : '多条结论'
  // The first node of the day decides even if its due date is empty, which gives a dash. Only
  // without a node is the date counted from `doneAt`, and an unknown `doneAt` stays empty.
  const due = ofDay[0] ? ofDay[0].dueDate : doneAt && addDays(doneAt, day)
  if (due === '') return DASH
  // Compares dates as texts, which works only while both are written as year, month and day with
  // leading zeros. A recheck due today already counts as 待回查.
  return due <= today ? WAITING : '未到'
}

/** Counts the verdicts. `due` is their total. */
export function recheckSummaryOf(tasks: readonly RecheckTask[]) {
  // Counts nodes, not tasks or days, so two equal verdicts on one day count twice here although
  // the cell shows them as one.
  const verdicts = tasks.flatMap(({ nodes }) => judged(nodes).map(verdictOf))
  const count = (wanted: string) => verdicts.filter((verdict) => verdict === wanted).length
  return {
    due: verdicts.length,
    effective: count('见效'),
    ineffective: count('未见效'),
    unknown: count('无法判断'),
  }
}

export type CloseCategory = 'done' | 'accept' | 'drop' | 'auto'

/**
 * The labels are also used to find a category, so rewording one changes which tasks
 * `closeCategoryOf` recognizes by label.
 */
const CLOSE_WAYS: Readonly<Record<string, readonly [label: string, category: CloseCategory]>> = {
  done: ['完成', 'done'],
  drop: ['不做', 'drop'],
  accept: ['验收通过', 'accept'],
  source: ['来源系统关闭', 'auto'],
  system: ['系统自动关闭', 'auto'],
}

type Closed = Pick<Task, 'closeWay' | 'closeWayLabel'>

/**
 * Here the label from the service comes first, whereas `closeCategoryOf` looks at the code first.
 * A task with the code system and the label 验收通过 shows that label but is grouped under auto.
 */
export const closeWayTextOf = ({ closeWay, closeWayLabel }: Closed): string =>
  closeWayLabel || (lookup(CLOSE_WAYS, closeWay)?.[0] ?? DASH)

export function closeCategoryOf({ closeWay, closeWayLabel }: Closed): CloseCategory | '' {
  // Tries the code, then an exact match of the label. The empty array lets the destructuring yield
  // undefined if both fail, which becomes an empty category.
  const [, category] =
    lookup(CLOSE_WAYS, closeWay) ??
    Object.values(CLOSE_WAYS).find(([label]) => label === closeWayLabel) ??
    []
  return category ?? ''
}

export interface EndedTreeGroup {
  readonly key: 'all' | CloseCategory
  readonly label: string
  /** Null if no task has a known category. */
  readonly count: number | null
  readonly disabled: boolean
}

const ENDED_GROUPS: readonly (readonly [CloseCategory, string])[] = [
  ['done', '员工完成'],
  ['accept', '系统自动验收'],
  ['drop', '申请不做'],
  ['auto', '数据自动关'],
]

/**
 * The groups are disabled together or not at all: one task with a known category is enough to
 * enable them. Tasks without a category count only under `all`, so the other counts can add up to
 * less.
 */
export function endedTreeGroupsOf(tasks: readonly Closed[]): EndedTreeGroup[] {
  const categories = tasks.map(closeCategoryOf)
  const isKnown = categories.some((category) => category !== '')
  return [
    { key: 'all', label: '全部已结束', count: tasks.length, disabled: false },
    ...ENDED_GROUPS.map(([key, label]) => ({
      key,
      label,
      count: isKnown ? categories.filter((category) => category === key).length : null,
      disabled: !isKnown,
    })),
  ]
}

/**
 * Notes of other actions, such as a rejection, aren't taken as employee feedback.
 */
const FEEDBACK_STEPS = ['report', 'done', 'submit', 'accept']

/** The last note on a report, completion, submission or acceptance, or else `reason`. */
export const employeeFeedbackOf = (trail: readonly TrailEntry[], reason: string): string =>
  trail.findLast(({ action, note }) => FEEDBACK_STEPS.includes(action) && note !== '')?.note ??
  reason.trim()

const LOGIN_EXPIRED = '登录已过期，请重新登录'
const SERVICE_DOWN = '数据服务暂时不可用'
const COMMON = { 0: SERVICE_DOWN, 401: LOGIN_EXPIRED, 403: '没有权限查看', '5xx': SERVICE_DOWN }

export const recheckFailureText = textByStatus({ ...COMMON, 404: '回查功能还没开通' }, SERVICE_DOWN)
export const loadFailureText = textByStatus(
  { ...COMMON, 404: '接口未开通' },
  '数据暂时没有取到',
  true,
)
export const feedbackFailureText = textByStatus(
  { ...COMMON, 404: '这项功能还没开通' },
  '反馈没记上',
  true,
)

export const STEP_LABELS = ['派出', '接手办理', '提交验收', '已闭环'] as const

/**
 * `current` is an index into `STEP_LABELS`, and the states follow the same order, so a new step
 * must be added to every entry. A dropped task ends at the last step with an error and leaves 提交验收
 * unmarked.
 */
const STEPS: Readonly<
  Record<string, readonly [current: number, states: readonly Step['state'][]]>
> = {
  done: [3, ['finish', 'finish', 'finish', 'finish']],
  dropped: [3, ['finish', 'finish', 'default', 'error']],
  check: [2, ['finish', 'finish', 'process', 'default']],
  blocked: [1, ['finish', 'error', 'default', 'default']],
  in_progress: [1, ['finish', 'process', 'default', 'default']],
  open: [0, ['process', 'default', 'default', 'default']],
}
/**
 * A status that isn't listed is shown like an open task; the last fallback only satisfies the
 * type, as `open` is defined above.
 */
const stepsOf = (status: string) => lookup(STEPS, status) ?? STEPS.open ?? [0, []]

export const stepStatesOf = (status: string): readonly Step['state'][] => stepsOf(status)[1]
