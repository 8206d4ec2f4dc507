import { num } from './readers'

/** Stands where a value is missing. */
export const DASH = '—'

const grouped = (digits: string) => digits.replace(/\B(?=(\d{3})+(?!\d))/g, ',')

/** Counts and figures: groups of three, at most two decimals, no trailing zeros; 1,200.5 */
export function fmtNum(value: unknown): string {
  const number = num(value)
  if (number === null) return DASH
  const [whole = '', fraction = ''] = Math.abs(number).toFixed(2).split('.')
  const decimals = fraction.replace(/0+$/, '')
  const text = grouped(whole) + (decimals && `.${decimals}`)
  return number < 0 && text !== '0' ? `-${text}` : text
}

/** ￥1,234.50 */
export function fmtMoney(value: unknown): string {
  const number = num(value)
  if (number === null) return DASH
  const digits = Math.abs(number).toFixed(2)
  const [whole = '', fraction = ''] = digits.split('.')
  return `${number < 0 && digits !== '0.00' ? '-' : ''}￥${grouped(whole)}.${fraction}`
}

/** A ratio as percent: 0.1234 is 12.3% */
export function fmtRate(value: unknown): string {
  const number = num(value)
  return number === null ? DASH : `${(number * 100).toFixed(1)}%`
}

/** A value that is in percent already. */
export function fmtPct(value: unknown): string {
  const number = num(value)
  return number === null ? DASH : fmtRate(number / 100)
}
