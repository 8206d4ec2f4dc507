/**
 * Each company gets a few questions a week about its figures. People look the answers up in the
 * admin pages of their shops, and the service compares them with its own figures.
 */
import {
  allEntries,
  countOrNull,
  bool,
  idOf,
  isObj,
  validEntries,
  num,
  obj,
  lookup,
  str,
} from '../../../../core/tools/readers'
import { shape, text, isTrue } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

export interface VerificationField {
  readonly key: 'count' | 'amount'
  readonly label: string
  readonly type: 'count' | 'money'
}

const counted = (label: string): VerificationField => ({ key: 'count', label, type: 'count' })
const paid = (label: string): VerificationField => ({ key: 'amount', label, type: 'money' })

const FIELDS = Object.freeze({
  shipment: [counted('发货单数'), paid('实付金额合计（元）')],
  promotion: [paid('推广花费（元）')],
  profit: [paid('毛利合计（元）')],
  pending_shipment: [counted('等待卖家发货单数')],
} satisfies Record<string, readonly VerificationField[]>)

export type VerificationKind = keyof typeof FIELDS

/** The figures to fill in for a kind of question, in their order on the screen. */
export const verificationFields = (kind: VerificationKind): readonly VerificationField[] =>
  FIELDS[kind]

const readKind = (value: unknown): VerificationKind | null =>
  lookup(FIELDS, value) ? (value as VerificationKind) : null

/** A figure as the service sends it. Amounts are numbers or strings. */
export type Cell = number | string | null
export type Cells = Readonly<Record<string, Cell>>

const PLAIN_FIGURE = /^-?\d+(\.\d{1,2})?$/
const cellOf = (value: unknown): Cell =>
  num(value) ?? (PLAIN_FIGURE.test(text(value)) ? text(value) : null)

const cellsOf = (kind: VerificationKind, values: unknown): Cells | null =>
  isObj(values)
    ? Object.freeze(Object.fromEntries(FIELDS[kind].map(({ key }) => [key, cellOf(values[key])])))
    : null

const readItem = shape(
  {
    id: idOf,
    kind: readKind,
    title: str,
    instructions: str,
    companyId: str,
    companyName: str,
    period: shape({ from: str, to: str }),
    submitted: bool,
  },
  { shopName: str, submittedAt: str, canSubmit: isTrue, sourceNote: str },
)

function parseVerificationItem(value: unknown) {
  const item = readItem(value)
  return item && Object.freeze({ ...item, values: cellsOf(item.kind, obj(value)?.values) })
}
export type VerificationItem = Accepted<typeof parseVerificationItem>

const readMine = shape(
  {
    weekStart: str,
    dueDate: str,
    /** For how many weeks in a row all figures have matched. */
    streak: countOrNull,
    /** Null if one item is malformed: skipping it could hide a question. */
    items: (value) => allEntries(value, parseVerificationItem),
  },
  { total: countOrNull, companyCount: countOrNull },
)

/** The user's own questions of one week. For head office, the totals cover all companies. */
export function parseVerificationMine(value: unknown) {
  const mine = readMine(value)
  if (mine === null) return null
  const companies = new Set(mine.items.map(({ companyId }) => companyId))
  return Object.freeze({
    ...mine,
    total: mine.total ?? mine.items.length,
    companyCount: mine.companyCount ?? companies.size,
  })
}
export type VerificationMine = Accepted<typeof parseVerificationMine>

/** A question with the service's own figures, which only head office gets. */
function parseSummaryItem(value: unknown) {
  const item = parseVerificationItem(value)
  if (item === null || !isObj(value)) return null
  const systemValues = cellsOf(item.kind, value.system_values)
  const matched = bool(value.matched)
  if (systemValues === null || (matched === null && value.matched !== null)) return null
  return Object.freeze({ ...item, systemValues, matched, submittedBy: str(value.submitted_by) })
}
export type VerificationSummaryItem = Accepted<typeof parseSummaryItem>

export interface VerificationCompany {
  readonly companyId: string
  readonly companyName: string
  readonly streak: number
  readonly items: readonly VerificationSummaryItem[]
  /** Whether some of the company's data are missing or malformed. Its result is then 缺数. */
  readonly invalid: boolean
  readonly failure: string | null
}

const readCompany = shape({
  companyId: str,
  companyName: str,
  streak: countOrNull,
  items: (value) => (Array.isArray(value) ? (value as readonly unknown[]) : null),
})

const UNREADABLE = '这家数据没取到或不合格'

/** A placeholder for a company with malformed data, so that the other companies can be shown. */
function invalidCompany(value: unknown, index: number): VerificationCompany {
  const { company_id, company_name, streak } = obj(value) ?? {}
  return Object.freeze({
    companyId: str(company_id) ?? `invalid-${index}`,
    companyName: str(company_name) ?? '未登记的公司',
    streak: countOrNull(streak) ?? 0,
    items: [],
    invalid: true,
    failure: UNREADABLE,
  })
}

function parseCompany(value: unknown, index: number): VerificationCompany {
  const company = readCompany(value)
  if (company === null) return invalidCompany(value, index)
  const items = validEntries(company.items, parseSummaryItem)
  const bad = company.items.length - items.length
  const invalid = bad > 0 || obj(value)?.invalid === true
  const failure = bad > 0 ? `这家有 ${bad} 条数据没取到或不合格` : UNREADABLE
  return Object.freeze({ ...company, items, invalid, failure: invalid ? failure : null })
}

export function parseVerificationSummary(value: unknown) {
  const companies = obj(value)?.companies
  return Array.isArray(companies)
    ? Object.freeze({ companies: companies.map((each, index) => parseCompany(each, index)) })
    : null
}
export type VerificationSummary = Accepted<typeof parseVerificationSummary>
