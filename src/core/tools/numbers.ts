import { num } from './readers'

/** Shown in place of a missing value. */
export const DASH = '—'

const grouped = (digits: string) => digits.replace(/\B(?=(\d{3})+(?!\d))/g, ',')

/** Formats a number with thousands separators and at most two decimals, such as "1,200.5". */
export function fmtNum(value: unknown): string {
  const number = num(value)
  if (number === null) return DASH
  const [whole = '', fraction = ''] = Math.abs(number).toFixed(2).split('.')
  const decimals = fraction.replace(/0+$/, '')
  const text = grouped(whole) + (decimals && `.${decimals}`)
  return number < 0 && text !== '0' ? `-${text}` : text
}

/** Formats an amount of money, such as "￥1,234.50". */
export function fmtMoney(value: unknown): string {
  const number = num(value)
  if (number === null) return DASH
  const digits = Math.abs(number).toFixed(2)
  const [whole = '', fraction = ''] = digits.split('.')
  return `${number < 0 && digits !== '0.00' ? '-' : ''}￥${grouped(whole)}.${fraction}`
}

/** Formats a ratio as a percentage: 0.1234 is "12.3%". */
export function fmtRate(value: unknown): string {
  const number = num(value)
  return number === null ? DASH : `${(number * 100).toFixed(1)}%`
}

/** Formats a value that is in percent already: 12.34 is "12.3%". */
export function fmtPct(value: unknown): string {
  const number = num(value)
  return number === null ? DASH : fmtRate(number / 100)
}
