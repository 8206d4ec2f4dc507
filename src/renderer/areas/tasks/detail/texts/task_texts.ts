/** The texts of the task page. */
import { classifyLink } from '../../../../../core/links'
import { dateOnly, formatTime } from '../../../../../core/tools/days'
import { text } from '../../../../../core/tools/shapes'
import { dueText, isEnded, isUrgent, shopText, sourceText, statusText } from '../../shared/task'
import type { Task } from '../../shared/task'
import { detailParts } from './task_detail_parts'

/** Shortens a time to the minute and keeps the service's time zone. */
export function dateTimeText(value: unknown): string {
  const time = text(value)
  if (time === '') return '缺数'
  return (dateOnly(time) ? time.replace('T', ' ') : formatTime(time)).slice(0, 16)
}

const LINK_LINE = /^\s*详情[：:]\s*(\S+)\s*$/

/**
 * Separates the link to the source from the detail text. A link to a host that isn't allowed stays
 * in the text.
 */
export function splitDetailLink(detail: string, linkHosts: readonly string[]) {
  const lines = detail.split('\n')
  const at = lines.findLastIndex((line) => LINK_LINE.test(line))
  const link = classifyLink(LINK_LINE.exec(lines[at] ?? '')?.[1], linkHosts)
  return link.kind === 'external'
    ? { detail: lines.toSpliced(at, 1).join('\n').trimEnd(), link: link.href }
    : { detail, link: null }
}

const IMPACT = /^影响[：:]\s*/

export function taskTexts(task: Task, hosts: readonly string[]) {
  const { detail, link } = splitDetailLink(task.detail, hosts)
  const { saw, judge, steps, other } = detailParts(detail)
  const problem = saw || '还没有写问题'
  const impact =
    other
      .find((line) => IMPACT.test(line))
      ?.replace(IMPACT, '')
      .trim() ?? problem
  const report = task.trail.findLast(({ action }) => action === 'report' || action === 'done')
  const numbered = steps.map((step, at) => `${at + 1}. ${step}`).join('\n')
  return {
    /** Link to the task in its source system; null if the detail text has no allowed link. */
    link,
    steps,
    problem,
    /** Null if it is missing or the same as the problem. */
    impact: impact === problem ? null : impact,
    action: numbered || detail || '这条任务没有单独的执行说明，按依据办理。',
    fact: saw || '这条还没有写具体事实。',
    guess: judge,
    feedback: report?.note || '还没有人回报。',
    verified: task.recheckLabel || (task.status === 'done' ? '还没有回查结论' : '还没到回查时间'),
  }
}
export type TaskTexts = ReturnType<typeof taskTexts>

/** Whether the task has a shop but the service sent no name for it. */
export const lacksShopName = ({ shopCode, shopName, shopNameMissing }: Task) =>
  Boolean(shopCode) && (shopNameMissing || !shopName)

export const moduleText = ({ module }: Task) => module || '单件任务'

export const SHOP_MISSING = '店铺名缺数'

export const basisOf = (task: Task) => [
  { label: '来源系统', text: sourceText(task) },
  { label: '类别', text: task.module || '没有写类别' },
  { label: '公司', text: task.companyName },
  { label: '店铺', text: lacksShopName(task) ? SHOP_MISSING : shopText(task) },
  { label: '紧急程度', text: task.urgencyLabel || (isUrgent(task) ? '紧急' : '普通') },
  { label: '档位', text: task.tierLabel },
  { label: '建单时间', text: dateTimeText(task.createdAt) },
  { label: '期限', text: dueText(task) },
  { label: '当前状态', text: statusText(task) },
  { label: '回查结论', text: task.recheckLabel || '还没有回查结论' },
]

/** The label and reason of a blocked, dropped or rejected task; null for other tasks. */
export function stopOf(task: Task) {
  const because = (label: string, ...steps: string[]) => ({
    label,
    why: task.trail.findLast(({ action }) => steps.includes(action))?.note ?? '',
  })
  if (task.status === 'blocked') return because('卡住', 'block')
  if (task.status === 'dropped') return because('不做', 'drop', 'skip')
  return task.trail.at(-1)?.action === 'reject' && !isEnded(task) ? because('打回', 'reject') : null
}
