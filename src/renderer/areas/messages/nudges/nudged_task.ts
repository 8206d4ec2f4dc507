/**
 * The tasks that reminders are about: how late they are, how often they were nudged, and the last
 * reply.
 */
import { nonBlank, bool, idOf, isObj, isOneOf } from '../../../../core/tools/readers'
import { canDo, taskOf } from '../../tasks/shared/task'
import { TIERS } from '../../tasks/shared/tiers'
import type { Tier } from '../../tasks/shared/tiers'
import type { Msg } from '../records/message'

export interface NudgedTask {
  readonly id: number
  readonly company: string
  readonly shop: string | null
  readonly due: string | null
  readonly overdue: boolean
  readonly daysLate: number
  readonly tier: Tier
  /** Number of nudges (催办) so far. */
  readonly nudges: number
  /** The last reply; null if there is none. */
  readonly reply: string | null
  readonly canNudge: boolean
}

const isTier = isOneOf(TIERS)
const isReply = isOneOf(['report', 'submit'])

/**
 * Returns null for an incomplete record, even if `taskOf` accepts it: without a timeline, a task
 * would look as if it had never been nudged.
 */
export function nudgedTaskOf(raw: unknown): NudgedTask | null {
  const task = taskOf(raw)
  if (task === null || !isObj(raw)) return null
  const id = idOf(task.id)
  const { companyId: company, overdueDays: daysLate, trail } = task
  const isWhole = isTier(raw.tier) && bool(raw.overdue) !== null && Array.isArray(raw.timeline)
  if (id === null || company === '' || daysLate === null || daysLate < 0 || !isWhole) return null
  const reply = trail.findLast(({ action }) => isReply(action))
  return Object.freeze({
    id,
    company,
    shop: task.shopCode,
    due: task.dueDate || null,
    overdue: task.overdue,
    daysLate,
    tier: task.tier,
    nudges: trail.filter(({ action }) => action === 'nudge').length,
    reply: reply ? reply.note || '已提交回报（未附文字）' : null,
    canNudge: canDo(task, 'nudge'),
  })
}

/** Base address for parsing relative links; never requested. */
const ANY_SITE = 'https://site.invalid'
const IN_PATH = /(?:^|\/)(?:todo|tasks?)\/(\d+)(?=\/|$)/i
const IN_QUERY = ['todo_id', 'task_id', 'todoId', 'taskId']

const idIn = (digits: string | null | undefined) =>
  digits && /^\d+$/.test(digits) ? idOf(Number(digits)) : null

/**
 * The id of the task that a link leads to. Paths count before queries; both may also be in the
 * link's hash.
 */
export function taskIdIn(link: string): number | null {
  if (link === '' || !URL.canParse(link, ANY_SITE)) return null
  const { pathname, search, hash } = new URL(link, ANY_SITE)
  const [hashPath = '', ...hashQuery] = hash.slice(1).split('?')
  const queries = [search, hashQuery.join('?')].map((query) => new URLSearchParams(query))
  const ids = [
    ...[pathname, hashPath].map((path) => idIn(IN_PATH.exec(path)?.[1])),
    ...queries.flatMap((query) => IN_QUERY.map((key) => idIn(query.get(key)))),
  ]
  return ids.find((id) => id !== null) ?? null
}

/** Whether the reminder is a summary, which covers a whole list instead of a single task. */
export const isSummary = ({ category }: Msg) => category === 'todo_group'

export const taskIdOf = (message: Msg): number | null =>
  isSummary(message) ? null : (message.relatedTodoId ?? taskIdIn(message.link))

/**
 * Whether the task belongs to the reminder's company and shop. A task number alone may lead to an
 * unrelated task.
 */
export function isAbout({ companyId, shopCode }: Msg, { company, shop }: NudgedTask): boolean {
  const wanted = nonBlank(shopCode)
  return company === companyId && (wanted === null || wanted === shop)
}
