/** Parsers for the responses of the reminder hub. They return null for a malformed response. */
import {
  count,
  allEntries,
  nonBlank,
  idOf,
  isObj,
  validEntries,
  num,
  str,
} from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { msgOf } from './message'
import type { Msg } from './message'

/**
 * Accepts 0 and 60, but turns -1, 1.5 and the string "60" into null. The callers treat null as an
 * unknown total, not as zero.
 */
const wholeCount = (value: unknown) =>
  Number.isSafeInteger(value) && Number(value) >= 0 ? Number(value) : null

export function parseFoldBody(data: unknown) {
  if (!isObj(data)) return null
  // One malformed reminder rejects the whole page. Dropping just that row would leave the list
  // short without anyone noticing.
  const items = allEntries(data.items, msgOf)
  const unreadCount = num(data.unread_count)
  // Only the rows and the unread count are required. A page without a usable total or next offset
  // is still accepted, with null in that field.
  if (items === null || unreadCount === null) return null
  return Object.freeze({
    items,
    unreadCount,
    /** The offset of the next page; null on the last one. */
    next: idOf(data.next_offset),
    /** Number of rows on all pages. */
    total: wholeCount(data.total),
  })
}

/**
 * The order of these keys is the order of the parsed audiences, and an audience that is not listed
 * here is dropped. The same holds for the domains below.
 */
const AUDIENCE_LABELS = Object.freeze({
  ops: '我该办的',
  boss: '要我拍板的',
  hq_system: '系统通知',
})

const DOMAIN_LABELS = Object.freeze({
  order: '订单',
  promo: '推广',
  goods: '商品',
  customer: '客户',
  stock: '库存',
  aftersale: '售后',
  data: '数据',
  finance: '财务',
  work: '日常工作',
  system: '系统',
  other: '其他',
})

const countsOf = (raw: Rec) => ({
  total: count(raw.total),
  unread: count(raw.unread),
  unreadMessages: count(raw.unread_messages),
  urgentUnread: count(raw.urgent_unread),
})

/**
 * Returns the entries whose key is in `labels`, in the order of `labels`. If a key is repeated, its
 * last entry counts.
 */
function entriesOf<Key extends string, Entry>(
  value: unknown,
  labels: Readonly<Record<Key, string>>,
  keyOf: (raw: Rec) => unknown,
  read: (key: Key, raw: Rec) => Entry,
): Entry[] {
  // The search runs from the known labels to this map, not the other way round. A key such as
  // constructor therefore cannot pick up an inherited property of the label object.
  const raws = new Map(
    validEntries(value, (raw) => (isObj(raw) ? ([keyOf(raw), raw] as const) : null)),
  )
  return (Object.keys(labels) as Key[]).flatMap((key) => {
    // A label without an entry is left out rather than filled with zeros. Given hq_system, ops and
    // again ops with a total of 5, the result is ops with 5, then hq_system; boss is missing.
    const raw = raws.get(key)
    return raw ? [read(key, raw)] : []
  })
}

const parseDomains = (value: unknown) =>
  entriesOf(
    value,
    DOMAIN_LABELS,
    ({ domain }) => domain,
    (domain, raw) => ({ domain, label: DOMAIN_LABELS[domain], ...countsOf(raw) }),
  )

/**
 * A shop without a code or name is kept with null in that field, so its counts are not lost.
 * Entries that are not objects are dropped.
 */
const parseShops = (value: unknown) =>
  validEntries(value, (raw) =>
    isObj(raw)
      ? {
          shopCode: nonBlank(raw.shop_code),
          shopName: nonBlank(raw.shop_name),
          total: count(raw.total),
          unread: count(raw.unread),
        }
      : null,
  )

const parseCompanies = (value: unknown) =>
  validEntries(value, (raw) => {
    // A company needs an id, which also serves as its name if that is blank. An entry with nothing
    // but counts is dropped.
    const companyId = isObj(raw) ? nonBlank(raw.company_id) : null
    if (!isObj(raw) || companyId === null) return null
    return {
      companyId,
      companyName: nonBlank(raw.company_name) ?? companyId,
      total: count(raw.total),
      unread: count(raw.unread),
      shops: parseShops(raw.shops),
    }
  })

export function parseClasses(data: unknown) {
  // An object in place of the list makes the response malformed, while an empty list is a valid
  // answer without audiences. Bad entries inside the list are skipped.
  if (!isObj(data) || !Array.isArray(data.audiences)) return null
  return Object.freeze({
    totalUnread: count(data.total_unread),
    urgentUnread: count(data.urgent_unread),
    audiences: entriesOf(
      data.audiences,
      AUDIENCE_LABELS,
      ({ audience }) => audience,
      (audience, raw) => ({
        audience,
        label: AUDIENCE_LABELS[audience],
        ...countsOf(raw),
        domains: parseDomains(raw.domains),
      }),
    ),
    companies: parseCompanies(data.companies),
  })
}
export type InboxClasses = NonNullable<ReturnType<typeof parseClasses>>

/** An alarm that the service has merged into a reminder. */
export interface MergedAlarm {
  readonly id: number
  readonly title: string
  readonly body: string
  readonly createdAt: string
}

function mergedAlarmOf(raw: unknown): MergedAlarm | null {
  if (!isObj(raw)) return null
  const id = num(raw.id)
  const title = str(raw.title)
  // An alarm needs an id and a title; a missing body or time becomes an empty text.
  if (id === null || title === null) return null
  return { id, title, body: str(raw.body) ?? '', createdAt: str(raw.created_at) ?? '' }
}

/** The similar reminders behind one row. */
export interface SameGroup {
  readonly items: readonly Msg[]
  readonly merged: readonly MergedAlarm[]
  readonly hasMore: boolean
}

export function parseSame(data: unknown): SameGroup | null {
  // The reminders are read strictly and the merged alarms leniently: one bad reminder rejects the
  // response, one bad alarm is left out.
  const items = isObj(data) ? allEntries(data.items, msgOf) : null
  if (!isObj(data) || items === null) return null
  return Object.freeze({
    items,
    merged: validEntries(data.merged, mergedAlarmOf),
    hasMore: data.has_more === true,
  })
}
