/** One row of the inbox, as the hub sends it and as the screens show it. */
import { formatTime, instantOf } from '../../../../core/tools/days'
import { count, filled, idOf, isObj, num, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { isUrgent } from '../../../../core/unread_reminder'

/** A reminder from the hub. Only its number is certain. */
export type InboxMessage = Rec & { readonly id: number }

export const inboxMessageOf = (value: unknown): InboxMessage | null =>
  isObj(value) && idOf(value.id) !== null ? (value as InboxMessage) : null

/** In the order in which screens list them. */
export const TYPE_LABELS = Object.freeze({
  biz: '经营变化',
  data: '缺数',
  nudge: '催办',
  system: '系统通知',
})
export type MessageType = keyof typeof TYPE_LABELS

export interface Msg {
  readonly id: number
  readonly type: MessageType
  readonly category: string
  readonly title: string
  readonly body: string
  readonly company: string
  readonly shop: string
  /** 2026-03-02 08:30 */
  readonly time: string
  readonly bizDate: string
  readonly source: string
  readonly domain: string
  readonly group: string
  readonly level: string
  readonly urgent: boolean
  /** Whether everything in the row has been read. */
  readonly read: boolean
  readonly done: boolean
  /** How many reminders the row stands for. */
  readonly foldCount: number
  readonly foldUnread: number
  readonly link: string
  readonly raw: InboxMessage
}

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

export const isUnread = ({ read_at }: Rec) => (read_at ?? null) === null

/** How many reminders of a row wait to be read. */
export const unreadOf = (raw: Rec) => num(raw.fold_unread) ?? (isUnread(raw) ? 1 : 0)

/** A company's code never stands in for its name. */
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

const dayText = (value: unknown) => /^\d{4}-\d{2}-\d{2}/.exec(str(value) ?? '')?.[0] ?? ''

export function msgOf(raw: InboxMessage): Msg {
  const foldUnread = unreadOf(raw)
  return Object.freeze({
    id: raw.id,
    type: msgTypeOf(raw),
    category: str(raw.category) ?? '',
    title: str(raw.title) ?? '',
    body: str(raw.body) ?? '',
    company: companyText(raw),
    shop: shopText(raw),
    time: timeText(raw.created_at),
    bizDate: dayText(raw.biz_date),
    source: str(raw.source_name) ?? '消息中心',
    domain: str(raw.domain_label) ?? '',
    group: str(raw.group) ?? '',
    level: str(raw.level) ?? '',
    urgent: isUrgent(raw),
    read: foldUnread === 0,
    done: (raw.done_at ?? null) !== null,
    foldCount: num(raw.fold_count) ?? 1,
    foldUnread,
    link: str(raw.link) ?? '',
    raw,
  })
}

/** Whether there is more behind a row than the row itself. */
export const canExpand = ({ fold_count, oa_merged_count }: Rec) =>
  count(fold_count) >= 2 || count(oa_merged_count) > 0

/** A row of which only the newest reminder has been read. */
export const hidesUnread = ({ raw, foldUnread }: Msg) => !isUnread(raw) && foldUnread > 0

/** The company that has a page on the analysis site; the whole group and the head office have none. */
export function companyKeyOf({ company_id }: Rec): string | null {
  const id = filled(company_id)
  return id === null || id === '*' || id === 'HQ' || id.startsWith('_') ? null : id
}
