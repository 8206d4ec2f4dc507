/** Folds related reminders into one row, which shows the newest of them. */
import { count } from '../../../../src/core/tools/readers'
import type { InboxEntry } from './inbox'

export interface Fold {
  /** Newest first. */
  readonly entries: readonly [InboxEntry, ...InboxEntry[]]
  /**
   * Counts the single reminders in the fold that have no read time.
   */
  readonly unread: number
}

/** Expects the newest reminders first; the rows have the same order. */
export function foldsOf(entries: readonly InboxEntry[]): Fold[] {
  // A Map keeps the order in which keys were first added. As the newest reminder comes first, it
  // sets its fold's place: entries of folds 7, 4, 7 give the rows 7 and 4.
  const folds = new Map<number, { entries: [InboxEntry, ...InboxEntry[]]; unread: number }>()
  for (const entry of entries) {
    const unread = entry.readAt === null ? 1 : 0
    const fold = folds.get(entry.message.fold)
    if (!fold) {
      folds.set(entry.message.fold, { entries: [entry], unread })
      continue
    }
    fold.entries.push(entry)
    fold.unread += unread
  }
  return [...folds.values()]
}

const sum = (numbers: readonly number[]) => numbers.reduce((all, each) => all + each, 0)

export function foldedPage(folds: readonly Fold[], query: URLSearchParams) {
  const offset = count(Number(query.get('offset')))
  // A limit of 0 becomes 50, and larger ones are capped at 200.
  const limit = Math.min(count(Number(query.get('limit'))) || 50, 200)
  const next = offset + limit
  return {
    items: folds.slice(offset, next),
    total: folds.length,
    unread_count: sum(folds.map(({ unread }) => unread)),
    next_offset: next < folds.length ? next : null,
  }
}

/**
 * The newest reminder speaks for its whole fold: its level, audience, company and shop decide
 * where the fold is counted.
 */
const headOf = (fold: Fold) => fold.entries[0].message

/**
 * `unread` counts folds but `unread_messages` counts reminders: folds with 3, 1 and 0 unread give
 * 2 and 4. A fold is urgent only if its newest reminder is, even when that one is already read.
 */
function tally(folds: readonly Fold[]) {
  const unread = folds.filter((fold) => fold.unread > 0)
  return {
    total: folds.length,
    unread: unread.length,
    unread_messages: sum(folds.map((fold) => fold.unread)),
    urgent_unread: unread.filter((fold) => headOf(fold).draft.level === 'urgent').length,
  }
}

/** Groups rows by a key, in the order in which the keys first appear. */
function split(folds: readonly Fold[], keyOf: (fold: Fold) => string | null) {
  const parts = new Map<string, Fold[]>()
  for (const fold of folds) {
    const key = keyOf(fold)
    // Rows without a key are left out, so the shops of a company can add up to less than the
    // company itself when some reminders concern no shop.
    if (key === null) continue
    const part = parts.get(key)
    if (part) part.push(fold)
    else parts.set(key, [fold])
  }
  return [...parts]
}

/**
 * Groups the same folds twice, by audience and domain and by company and shop, so the two sets of
 * numbers mustn't be added together. Reminders to the whole group have the company_id '*' and form
 * an entry of their own.
 */
export function inboxClasses(folds: readonly Fold[]) {
  const { unread_messages: total_unread, urgent_unread } = tally(folds)
  return {
    total_unread,
    urgent_unread,
    audiences: split(folds, (fold) => headOf(fold).draft.audience).map(([audience, rows]) => ({
      audience,
      ...tally(rows),
      domains: split(rows, (fold) => headOf(fold).draft.domain).map(([domain, part]) => ({
        domain,
        ...tally(part),
      })),
    })),
    companies: split(folds, (fold) => headOf(fold).draft.company_id).map(([company_id, rows]) => ({
      company_id,
      company_name: rows[0] && headOf(rows[0]).draft.company_name,
      ...tally(rows),
      shops: split(rows, (fold) => headOf(fold).draft.shop_code).map(([shop_code, part]) => ({
        shop_code,
        shop_name: part[0] && headOf(part[0]).draft.shop_name,
        ...tally(part),
      })),
    })),
  }
}
