/*
 * Keeps one shared list of reminders in memory and, apart from it, each viewer's read and done
 * times. Requests that show reminders pick them with `entriesOf` or `find`, which apply `concerns`
 * and join in the viewer's marks; `mark` then stores new times, and `wire` builds the response
 * from the draft, labels and preferences. Other areas add reminders through `deliver`. The list
 * has to stay in ascending order of id, because `entriesOf` reverses it and the pages are cut by
 * id.
 */
import { nonBlank, idOf, list, obj } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import { createPerViewer, seesAll } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { companyOf } from '../../data/companies'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { dayOf, MINUTE, stamp } from '../../time'
import { foldedPage, foldsOf, inboxClasses } from './folds'
import { writeHistory } from './history'
import type { Draft } from './history'
import { groupLabel } from './preferences'
import type { Preferences } from './preferences'

/** A reminder, stored once for all recipients. Read marks are stored separately for each viewer. */
export interface Message {
  readonly id: number
  /**
   * Reminders with the same number count as repeats of each other in the `same` route.
   */
  readonly fold: number
  /** The key of the only viewer who gets the reminder; null for everybody whom it concerns. */
  readonly to: string | null
  /**
   * Milliseconds, on the same clock as `now`.
   */
  readonly at: number
  /**
   * The state for viewers without a mark of their own. Once a viewer has a mark, that mark
   * decides.
   */
  readonly unread: boolean
  readonly draft: Draft
  /** Fields added to the reminder in responses. They replace its fields of the same name. */
  readonly extra: Rec
}

/** A reminder as one person sees it. */
export interface InboxEntry {
  readonly message: Message
  /**
   * Null means unread.
   */
  readonly readAt: number | null
  readonly doneAt: number | null
}

/**
 * Without options, `deliver` sends an unread reminder to everybody whom it concerns.
 */
interface Delivery {
  readonly to?: string | null
  readonly unread?: boolean
  /** Fields added to the reminder in responses. They replace its fields of the same name. */
  readonly extra?: unknown
}

const FIRST_ID = 20_000
const SAME_MAX = 50
/**
 * Categories whose reminders can stand for several merged alerts. The strings must match the
 * categories of the drafts.
 */
const MERGING = ['monitor_alert', 'data_missing']

/**
 * `wire` looks labels up here by the draft's domain, without a fallback, so a new domain needs an
 * entry.
 */
const DOMAINS: Readonly<Record<string, string>> = {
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
}
const LEVELS: Readonly<Record<string, string>> = { urgent: '紧急', alert: '告警', normal: '一般' }

/** Alerts that the service has merged into one reminder, newest first. */
function mergedOf({ id, at, draft }: Message) {
  // The number depends on the id alone, so the folded list and the `same` route agree on it. Id
  // 20003 gives 20003 % 4 = 3 alerts with the ids 200030 to 200032, created 11, 22 and 33 minutes
  // before the reminder.
  const size = MERGING.includes(draft.category) ? id % 4 : 0
  return Array.from({ length: size }, (_, index) => ({
    id: id * 10 + index,
    title: draft.title,
    body: index === 0 ? draft.body : '',
    created_at: stamp(at - (index + 1) * 11 * MINUTE),
  }))
}

/**
 * The order of the tests matters. A personal reminder reaches its addressee alone, not even those
 * who see all, and it is the only kind that a viewer without a role gets. Within a company, the
 * branch boss gets everything and others get just the `ops` audience.
 */
function concerns(viewer: Viewer, { to, draft }: Message) {
  if (to !== null) return to === viewer.key
  if (viewer.role === null) return false
  if (seesAll(viewer) || draft.company_id === '*') return true
  return (
    draft.company_id === viewer.company &&
    (viewer.role === 'branch_boss' || draft.audience === 'ops')
  )
}

export interface InboxDeps {
  readonly now: () => number
  /** Number of reminders at the start. */
  readonly size: number
  readonly preferences: Preferences
}

/** The inbox: lists reminders, and stores who has read them. */
export function createInbox({ now, size, preferences }: InboxDeps) {
  const messages: Message[] = writeHistory(now(), size).map(
    ({ at, fold, unread, draft }, index) => ({
      id: FIRST_ID + index,
      fold,
      to: null,
      at,
      unread,
      draft,
      extra: {},
    }),
  )
  // Holds marks only for reminders that the viewer has read or finished here; `entryOf` works out
  // the rest.
  const stores = createPerViewer(
    () => new Map<number, { readAt: number | null; doneAt: number | null }>(),
  )
  // `deliver` adds 1 before it uses this, so new ids are above all ids of the history.
  let lastId = FIRST_ID + messages.length

  function entryOf(viewer: Viewer, message: Message): InboxEntry {
    const mark = stores(viewer).get(message.id)
    // A reminder that starts as read has no stored time, so it counts as read 40 minutes after it
    // was created.
    const readAt = message.unread ? null : message.at + 40 * MINUTE
    return { message, readAt: mark?.readAt ?? readAt, doneAt: mark?.doneAt ?? null }
  }

  /**
   * A person's reminders, newest first, optionally of one company or shop. Reminders to the whole
   * group are included for every company.
   */
  function entriesOf(viewer: Viewer, company: string | null = null, shop: string | null = null) {
    // A company that `companyOf` doesn't know is compared as given. With a shop as well, both
    // conditions must hold, so a group-wide reminder also needs that `shop_code`.
    const wanted = company === null ? null : ['*', companyOf(company)?.id ?? company]
    return messages
      .filter(
        (message) =>
          concerns(viewer, message) &&
          (wanted === null || wanted.includes(message.draft.company_id)) &&
          (shop === null || message.draft.shop_code === shop),
      )
      .map((message) => entryOf(viewer, message))
      .reverse()
  }

  const scoped = ({ viewer, query }: Call) =>
    entriesOf(viewer, nonBlank(query.get('company')), nonBlank(query.get('shop')))

  // A reminder that doesn't concern the viewer gives the same error as an unknown id, so the
  // answer doesn't reveal that it exists. An id that isn't a number becomes NaN, which equals no
  // id.
  function find(viewer: Viewer, id: string) {
    const message = messages.find((each) => each.id === Number(id))
    if (!message || !concerns(viewer, message)) throw notFound()
    return entryOf(viewer, message)
  }

  // The first times are kept: reading at 10:00 and finishing at 10:05 stores both, and repeating
  // either changes nothing. Finishing an unread reminder also marks it as read.
  function mark(viewer: Viewer, { message, readAt, doneAt }: InboxEntry, done = false) {
    const marked = { readAt: readAt ?? now(), doneAt: done ? (doneAt ?? now()) : doneAt }
    stores(viewer).set(message.id, marked)
    return { message, ...marked }
  }

  // The order of the spreads decides which value wins: labels and times go over the draft, the
  // viewer's alert settings over those, and `extra` over everything.
  const wire = (viewer: Viewer, { message, readAt, doneAt }: InboxEntry) => {
    const { draft } = message
    return {
      id: message.id,
      ...draft,
      level_label: LEVELS[draft.level],
      group_label: groupLabel(draft.group),
      domain_label: DOMAINS[draft.domain],
      created_at: stamp(message.at),
      biz_date: dayOf(message.at),
      read_at: readAt === null ? null : stamp(readAt),
      done_at: doneAt === null ? null : stamp(doneAt),
      ...preferences.alertsOf(viewer, draft.group, draft.level),
      ...message.extra,
    }
  }

  const isUnread = ({ readAt }: InboxEntry) => readAt === null

  const routes: Routes<Call> = {
    'GET /api/hub/inbox': ({ viewer, query }) => {
      // Kept apart from `rows`, so that `unread_count` covers the whole inbox whatever the filter
      // or page.
      const all = entriesOf(viewer)
      const onlyUnread = query.get('unread_only') === 'true' || query.get('status') === 'unread'
      // `before_id` takes precedence over `cursor`. Without either, Infinity lets every id
      // through.
      const before = Number(query.get('before_id') ?? nonBlank(query.get('cursor')) ?? Infinity)
      const limit = Math.min(idOf(Number(query.get('limit'))) ?? 50, 200)
      const rows = all.filter(
        (entry) => entry.message.id < before && (!onlyUnread || isUnread(entry)),
      )
      // The cursor is the last id on the page, and the next request takes smaller ids only, so
      // reminders that arrive meanwhile don't shift the pages. With 120 rows and a limit of 50,
      // the pages have 50, 50 and 20 rows, and the last has a null cursor.
      const page = rows.slice(0, limit)
      return {
        items: page.map((entry) => wire(viewer, entry)),
        unread_count: all.filter(isUnread).length,
        next_cursor: rows.length > limit ? String(page.at(-1)?.message.id) : null,
      }
    },

    'GET /api/hub/inbox/folded': (call) => {
      // Takes `items` out, so that the other paging fields pass through unchanged. The first entry
      // of each fold stands for the whole fold.
      const { items, ...page } = foldedPage(foldsOf(scoped(call)), call.query)
      return {
        ...page,
        items: items.map(({ entries, unread }) => ({
          ...wire(call.viewer, entries[0]),
          fold_count: entries.length,
          fold_unread: unread,
          oa_merged_count: mergedOf(entries[0].message).length,
        })),
      }
    },

    'GET /api/hub/inbox/classes': (call) => inboxClasses(foldsOf(scoped(call))),

    'POST /api/hub/inbox/read-group': ({ viewer, body }) => {
      // The optional company and shop narrow the group in the same way as in the lists.
      const unread = entriesOf(viewer, nonBlank(body.company), nonBlank(body.shop)).filter(
        (entry) => isUnread(entry) && entry.message.draft.group === body.group,
      )
      // The order of `[true, false]` puts urgent entries first. They stay unread and are just
      // counted: with 2 urgent and 5 ordinary entries, `changed` is 5 and `skipped_urgent` is 2.
      const [urgent, ordinary] = [true, false].map((wanted) =>
        unread.filter(({ message }) => (message.draft.level === 'urgent') === wanted),
      )
      ordinary?.forEach((entry) => mark(viewer, entry))
      return { changed: ordinary?.length, skipped_urgent: urgent?.length }
    },

    'POST /api/hub/inbox/delivered': ({ body }) => {
      // Accepts 1 to 200 ids. The report changes no marks.
      const ids = list(body.ids)
      if (ids.length === 0 || ids.length > 200) throw new Refusal(422, '一次最多回报 200 条')
      return { ok: true }
    },

    'GET /api/hub/messages/:id/same': ({ viewer }, id = '') => {
      // `find` comes first, so a reminder that the viewer may not see ends the request before its
      // fold is used.
      const { message } = find(viewer, id)
      // Includes the reminder itself.
      const same = entriesOf(viewer).filter((each) => each.message.fold === message.fold)
      return {
        items: same.slice(0, SAME_MAX).map((entry) => wire(viewer, entry)),
        merged: mergedOf(message),
        has_more: same.length > SAME_MAX,
      }
    },

    'POST /api/hub/messages/:id/read': ({ viewer }, id = '') =>
      wire(viewer, mark(viewer, find(viewer, id))),

    'POST /api/hub/messages/:id/done': ({ viewer }, id = '') =>
      wire(viewer, mark(viewer, find(viewer, id), true)),
  }

  return Object.freeze({
    routes,
    find,

    // For callers in code, with a numeric id. It throws like `find` if the reminder doesn't
    // concern the viewer.
    read: (viewer: Viewer, id: number) => void mark(viewer, find(viewer, String(id))),

    /** Adds a new reminder to the inboxes. */
    deliver(draft: Draft, { to = null, unread = true, extra }: Delivery = {}) {
      const id = (lastId += 1)
      const at = now()
      // Appending keeps the ids ascending. The negated id gives each delivered reminder a fold
      // number that no other delivered one shares.
      messages.push({ id, fold: -id, to, at, unread, draft, extra: obj(extra) ?? {} })
      return id
    },
  })
}

export type Inbox = ReturnType<typeof createInbox>
