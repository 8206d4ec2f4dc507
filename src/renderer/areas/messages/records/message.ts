/** One row of the inbox: parses the service's record and adds what the screens show. */
import { dateOnly, formatTime, instantOf } from '../../../../core/tools/days'
import { count, nonBlank, idOf, validEntries, num, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { from, shape, text, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { isUrgent } from '../../../../core/unread_reminder'

export const TYPE_LABELS = Object.freeze({
  biz: '经营变化',
  data: '缺数',
  nudge: '催办',
  system: '系统通知',
})
export type MessageType = keyof typeof TYPE_LABELS

const NUDGES: ReadonlySet<unknown> = new Set([
  'todo_group',
  'task_due',
  'task_assigned',
  'task_overdue',
  'escalation',
  'todo_nudge',
  'todo_assigned',
])
const NUDGE_WORDS = /overdue|nudge|urge/i
const DATA: ReadonlySet<unknown> = new Set([
  'data_missing',
  'data_stale',
  'data_blocked',
  'gate_detail',
])
const SYSTEM: ReadonlySet<unknown> = new Set([
  'misc',
  'daily_fail',
  'monitor_alert',
  'monitor_recovered',
  'route_failure',
  'group_unmapped',
  'feedback',
  'new',
  'assigned',
  'progress',
])

export function msgTypeOf({ category, domain, audience }: Rec): MessageType {
  if (NUDGES.has(category) || NUDGE_WORDS.test(str(category) ?? '')) return 'nudge'
  if (DATA.has(category) || domain === 'data') return 'data'
  if (audience === 'hq_system' || domain === 'system' || SYSTEM.has(category)) return 'system'
  return 'biz'
}

/** The company's name, or a placeholder if it is missing; never its code. */
export function companyText({ company_name, company_id }: Rec): string {
  const name = str(company_name)
  if (name) return name
  if (company_id === '*') return '全集团'
  if (company_id === 'HQ') return '总部'
  return str(company_id)?.startsWith('_') ? '系统' : '公司缺数'
}

const shopText = ({ shop_name, shop_code }: Rec) =>
  str(shop_name) ?? (str(shop_code) ? '店铺名称缺数' : '')

export const timeText = (iso: unknown): string =>
  instantOf(iso) === null ? '收到时间缺数' : formatTime(str(iso)).slice(0, 16)

const isThere = (value: unknown) => (value ?? null) !== null

/** Only `id` is required: the service may leave out every other field. */
const readFields = shape(
  { id: idOf },
  {
    category: text,
    title: text,
    body: text,
    companyId: str,
    companyName: text,
    shopCode: text,
    /** For example 2026-03-02 08:30. */
    time: from('created_at', timeText),
    bizDate: dateOnly,
    source: from('source_name', (value) => str(value) ?? '消息中心'),
    domain: from('domain_label', text),
    /** The group in the receive settings, such as "order" or "promo". */
    group: text,
    level: text,
    link: text,
    /** Whether the newest reminder of the row has been read; older ones may be unread. */
    seen: from('read_at', isThere),
    done: from('done_at', isThere),
    /** The number of reminders that are folded into the row. */
    foldCount: (value) => num(value) ?? 1,
    /** How many alarms the service has merged into the row. */
    mergedCount: from('oa_merged_count', count),
    responsibleNames: (value) => validEntries(value, nonBlank),
    relatedTodoId: idOf,
    readAloud: isTrue,
  },
)

export interface Msg extends Accepted<typeof readFields> {
  readonly type: MessageType
  readonly company: string
  readonly shop: string
  readonly urgent: boolean
  /** Number of unread reminders in the row. */
  readonly foldUnread: number
  /** Whether all reminders in the row have been read. */
  readonly read: boolean
}

export function msgOf(value: unknown): Msg | null {
  const message = readFields(value)
  if (message === null) return null
  const raw = value as Rec
  const foldUnread = num(raw.fold_unread) ?? (message.seen ? 0 : 1)
  return Object.freeze({
    ...message,
    type: msgTypeOf(raw),
    company: companyText(raw),
    shop: shopText(raw),
    urgent: isUrgent(message),
    foldUnread,
    read: foldUnread === 0,
  })
}

/** Whether the row has further reminders or merged alarms to show. */
export const canExpand = ({ foldCount, mergedCount }: Pick<Msg, 'foldCount' | 'mergedCount'>) =>
  foldCount >= 2 || mergedCount > 0

/** Whether the newest reminder of the row has been read, but older ones haven't. */
export const hidesUnread = ({ seen, foldUnread }: Msg) => seen && foldUnread > 0

/** The company's id, for links to its page on the analysis site; null if it has no page. */
export function companyKeyOf({ companyId }: Msg): string | null {
  const id = nonBlank(companyId)
  return id === null || id === '*' || id === 'HQ' || id.startsWith('_') ? null : id
}
