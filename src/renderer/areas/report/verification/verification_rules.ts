/** The rules for the weekly questions: who answers them, what is valid, and what matches. */
import { DASH, fmtMoney, fmtNum } from '../../../../core/tools/numbers'
import { lookup } from '../../../../core/tools/readers'
import type { Me } from '../../../../shared/records'
import { holdsRole } from '../../manage/shared/account_roles'
import { verificationFields } from './verification_records'
import type {
  Cell,
  VerificationField,
  VerificationItem,
  VerificationKind,
  VerificationSummaryItem,
} from './verification_records'

export type VerificationAccess = 'hq' | 'boss' | null

/** Checks the account's own roles, not the role that it is viewing the client as. */
export function verificationAccess(me: Me | null): VerificationAccess {
  if (holdsRole(me, 'hq')) return 'hq'
  return holdsRole(me, 'branch_boss') ? 'boss' : null
}

const COUNT = /^\d+$/
const AMOUNT = /^\d{1,12}(\.\d{1,2})?$/
const SIGNED_AMOUNT = /^-?\d{1,12}(\.\d{1,2})?$/
const COUNT_MAX = 2_000_000_000

/** A valid count as a number, a valid amount as the typed text; otherwise null. */
export function enteredValue(
  kind: VerificationKind,
  { type }: VerificationField,
  typed: string | undefined = '',
) {
  const text = typed.trim()
  if (type === 'count') return COUNT.test(text) && Number(text) <= COUNT_MAX ? Number(text) : null
  return (kind === 'profit' ? SIGNED_AMOUNT : AMOUNT).test(text) ? text : null
}

export type EnteredValues = Readonly<Record<string, number | string>>

/** The figures to submit for a question; null if one is missing or invalid. */
export function enteredValues(
  kind: VerificationKind,
  texts: Readonly<Record<string, string>>,
): EnteredValues | null {
  const values: Record<string, number | string> = {}
  for (const field of verificationFields(kind)) {
    const value = enteredValue(kind, field, lookup(texts, field.key))
    if (value === null) return null
    values[field.key] = value
  }
  return values
}

/** Matches 1,234.50 and ¥ 1,234.50, but not 12 34, which may be two figures. */
const GROUPED = /^(-?)\s*¥?\s*(\d{1,3}(?:,\d{3})+|\d+)(\.\d+)?$/

/**
 * Removes commas and the currency sign from a figure copied from elsewhere, and converts full-width
 * digits. Any other text stays as it is.
 */
export function plainFigure(typed: string): string {
  const [, sign, whole, rest = ''] = GROUPED.exec(typed.normalize('NFKC').trim()) ?? []
  return whole === undefined ? typed : `${sign}${whole.replaceAll(',', '')}${rest}`
}

export const verificationPeriod = ({ period: { from, to } }: Pick<VerificationItem, 'period'>) =>
  from === to ? from : `${from} 至 ${to}`

export function verificationNumber(
  cell: Cell | undefined,
  type: VerificationField['type'],
): string {
  if (cell === null || cell === undefined) return DASH
  return type === 'money' ? fmtMoney(Number(cell)) : fmtNum(Number(cell))
}

const verificationSourceMissing = ({ kind, systemValues }: VerificationSummaryItem) =>
  verificationFields(kind).some(({ key }) => (systemValues[key] ?? null) === null)

export type VerificationResult = '待补系统数' | '待填写' | '对得上' | '对不上'

/**
 * Whether the figures match. 待补系统数 if the service lacks one of its own figures or hasn't
 * compared the answer.
 */
export function verificationResult(item: VerificationSummaryItem): VerificationResult {
  if (verificationSourceMissing(item)) return '待补系统数'
  if (!item.submitted) return '待填写'
  if (item.matched === null) return '待补系统数'
  return item.matched ? '对得上' : '对不上'
}
