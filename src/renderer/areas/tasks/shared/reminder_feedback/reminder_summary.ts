/** Reads the summary of the feedback on reminders, counted by category and company. */
import {
  allEntries,
  countOrNull,
  nonBlank,
  idOf,
  obj,
  isOneOf,
  lookup,
  str,
} from '../../../../../core/tools/readers'
import { shape, text } from '../../../../../core/tools/shapes'
import type { Accepted } from '../../../../../core/tools/shapes'

const CATEGORY_NAMES: Readonly<Record<string, string>> = {
  customer_followup: '客户跟进清单',
  payment_pending: '货款未到账清单',
  shipment_delay: '超时未发清单',
  goods_handling: '商品处理清单',
  promotion_round: '推广轮次清单',
  peer_new: '同行上新清单',
  data_supplement: '数据补录清单',
  clearance: '清仓提醒',
}
/**
 * A code without a name here is shown as it is.
 */
export const reminderCategoryName = (code: string): string => lookup(CATEGORY_NAMES, code) ?? code

const MAX_SUGGESTIONS = 20

/**
 * Returns the text unchanged if it can be parsed as a date, and null otherwise.
 */
const time = (value: unknown) => (Number.isNaN(Date.parse(text(value))) ? null : text(value))
const isScope = isOneOf(['row', 'category'])

const suggestionOf = shape({
  id: idOf,
  reason: nonBlank,
  scope: (value) => (isScope(value) ? value : null),
  personName: str,
  createdAt: time,
})

const COUNTS = { keep: countOrNull, drop: countOrNull, suggest: countOrNull }
const readRow = shape(
  {
    category: nonBlank,
    companyId: nonBlank,
    ...COUNTS,
    suggestions: (value) => allEntries(value, suggestionOf),
  },
  { companyName: str },
)
export type ReminderSummaryRow = Accepted<typeof readRow> & { readonly key: string }

function summaryRowOf(raw: unknown): ReminderSummaryRow | null {
  const row = readRow(raw)
  if (row === null) return null
  // The name is checked on the raw record because `readRow` treats it as optional. Null is
  // accepted as a company without a name, but a missing field rejects the row.
  const name = obj(raw)?.company_name
  if (name !== null && typeof name !== 'string') return null
  // Fewer suggestions than counted are fine, more are not: a count of 3 permits up to 3, and a
  // count of 50 up to 20.
  if (row.suggestions.length > Math.min(MAX_SUGGESTIONS, row.suggest)) return null
  // Encoding the pair as JSON keeps the two parts apart, so "a" with "bc" and "ab" with "c" get
  // different keys.
  return { ...row, key: JSON.stringify([row.companyId, row.category]) }
}

/** Null if any row is malformed or duplicated, as a partial summary would mislead. */
export function parseReminderSummary(data: unknown): readonly ReminderSummaryRow[] | null {
  const rows = allEntries(obj(data)?.items, summaryRowOf)
  // Two rows with the same key make the set smaller than the list, which rejects the whole
  // summary.
  return rows && new Set(rows.map(({ key }) => key)).size === rows.length ? rows : null
}
