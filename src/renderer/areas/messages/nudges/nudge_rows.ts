/** Rows, tiles and side list of the nudges screen (催办清单): reminders, each with its task. */
import { DASH, fmtNum } from '../../../../core/tools/numbers'
import type { LoadState } from '../../../base/model_kit/load'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'
import type { Msg } from '../records/message'
import { companyOptions, sideOption } from '../workspace/message_filter'
import type { MessageList } from '../workspace/message_store'
import { gapIn } from '../workspace/message_texts'
import { isAbout, isSummary, taskIdOf } from './nudged_task'
import type { NudgedTask } from './nudged_task'
import type { CachedTasks } from './task_cache'

export interface NudgeRow {
  readonly message: Msg
  /** The id of the reminder's task, even if loading it failed; null if the reminder names none. */
  readonly taskId: number | null
  /**
   * Null while loading, after a failure, and when the loaded task belongs to another company or
   * shop.
   */
  readonly task: NudgedTask | null
  /** Why the task isn't shown; empty if it is. */
  readonly gap: string
  readonly label: string
}

function labelOf(message: Msg, task: NudgedTask | null): string {
  if (isSummary(message)) return '待办汇总'
  // A reminder whose task isn't loaded yet is labelled as a plain one, so the label can change
  // once the task arrives.
  return task?.overdue ? '已逾期' : '任务提醒'
}

export function nudgeRowOf(message: Msg, tasks: LoadState<CachedTasks>): NudgeRow {
  const taskId = taskIdOf(message)
  const known = taskId === null ? undefined : tasks.data?.get(taskId)
  // A task that fails this check is dropped, but its id stays in the row.
  const task = known?.data && isAbout(message, known.data) ? known.data : null
  // The order matters: a summary also has a null task id, so it must be caught first to get its
  // own text. A cached entry comes before the busy check, so a known failure keeps its reason
  // while other tasks load.
  function gap() {
    if (isSummary(message)) return '汇总没有单个任务编号，请打开来源清单'
    if (taskId === null) return '提醒没有带任务编号'
    if (known) return known.text || '任务记录未取到'
    return tasks.busy ? '正在读取任务记录' : '任务记录未取到'
  }
  return { message, taskId, task, gap: task ? '' : gap(), label: labelOf(message, task) }
}

export const isOverdue = ({ task }: NudgeRow) => task?.overdue === true

/** Each task once, as several reminders may be about the same task. */
const tasksOf = (rows: readonly NudgeRow[]): NudgedTask[] => [
  ...new Map(rows.flatMap(({ task }) => (task ? [[task.id, task] as const] : []))).values(),
]

export function summaryOf(
  rows: readonly NudgeRow[],
  messages: MessageList,
  areTasksLoaded: boolean,
) {
  // With a gap in the messages, a count would be only partial, so a dash is shown instead.
  const isMissing = gapIn(messages) !== null
  const found = isMissing ? DASH : fmtNum(rows.length)
  // Counts tasks, not reminders: three reminders about two tasks give 3 and 2.
  const linked = isMissing || !areTasksLoaded ? DASH : fmtNum(tasksOf(rows).length)
  return `催办消息 ${found} 件 · 已关联任务 ${linked} 项`
}

/**
 * The limit itself isn't counted: a task with 3 nudges stays out of the tile, one with 4 is in.
 */
const OFTEN = 3

export function nudgeTiles(
  rows: readonly NudgeRow[],
  messages: MessageList,
  areTasksLoaded: boolean,
): StatTile[] {
  const tasks = tasksOf(rows)
  // Without a single linked task the task tiles show no value instead of 0, which would read as a
  // real result.
  const isKnown = areTasksLoaded && tasks.length > 0
  const tileOf = (key: string, label: string, wanted: (task: NudgedTask) => boolean) => {
    const count = tasks.filter(wanted).length
    return {
      key,
      label,
      value: isKnown ? fmtNum(count) : null,
      unit: '项',
      note: '已关联任务',
      tip: '按任务自己的记录统计，汇总不推算',
      tone: key === 'late' && count > 0 ? ('danger' as const) : ('default' as const),
    }
  }
  // Three tiles count distinct tasks, while the one for all messages counts rows. Their numbers
  // therefore needn't add up.
  return [
    tileOf('late', '已逾期', ({ overdue }) => overdue),
    {
      key: 'all',
      label: '催办消息',
      value: gapIn(messages) ? null : fmtNum(rows.length),
      unit: '件',
      note: '含汇总',
    },
    tileOf('often', `催过 ${OFTEN} 次以上`, ({ nudges }) => nudges > OFTEN),
    tileOf('replied', '已回话', ({ reply }) => reply !== null),
  ]
}

/** Side list: everything, overdue tasks and each company, counted over all loaded reminders. */
export function nudgeOptions(rows: readonly NudgeRow[]): SideOption[] {
  const messages = rows.map(({ message }) => message)
  const unread = messages.filter(({ read }) => !read).length
  // The overdue option counts reminders, so two about one late task count as 2. Its unread count
  // is fixed at 0.
  return [
    sideOption('all', '全部催办', { total: rows.length, unread }),
    sideOption('overdue', '已逾期', { total: rows.filter(isOverdue).length, unread: 0 }),
    ...companyOptions(messages),
  ]
}

const dueText = ({ task, gap }: NudgeRow): string => {
  if (!task) return gap
  // A task due on 2026-02-28 and 2 days late gives "2026-02-28（逾期 2 天）".
  const late = task.overdue ? `（逾期 ${fmtNum(task.daysLate)} 天）` : ''
  return `${task.due ?? '未设置截止日'}${late}`
}

/**
 * A loaded task without a reply and a task that isn't shown get different texts, so the reader can
 * tell them apart.
 */
export const replyText = ({ task, gap }: NudgeRow): string =>
  task ? (task.reply ?? '尚无回报') : gap

export const SHEET_HEAD = ['标签', '谁的什么', '任务截止日 / 逾期', '催了几次', '最后回复', '公司']

/**
 * The cells must stay in the order of SHEET_HEAD, as nothing else ties them to their headings. A
 * count of 0 stays 0, because only a missing task falls back to the gap.
 */
export const sheetLine = (row: NudgeRow) => [
  row.label,
  row.message.title,
  dueText(row),
  row.task?.nudges ?? row.gap,
  replyText(row),
  row.message.company,
]
