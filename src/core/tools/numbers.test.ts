/*
 * Checks how numbers, money and percentages are rounded, grouped and signed, and that other values
 * become a dash.
 */
import { expect, test } from 'vitest'
import { fmtMoney, fmtNum, fmtPct, fmtRate } from './numbers'

// 1.005 is stored slightly below its decimal value, so it rounds down to 1.00 and loses its zeros.
test.each([
  [fmtNum, 1234567.891, '1,234,567.89'],
  [fmtNum, 1200.5, '1,200.5'],
  [fmtNum, 1200, '1,200'],
  [fmtNum, 0.125, '0.13'],
  [fmtNum, 1.005, '1'],
  [fmtNum, -0.5, '-0.5'],
  [fmtNum, -0.004, '0'],
  [fmtNum, '12', '—'],
  [fmtNum, NaN, '—'],
  [fmtMoney, 1234.5, '￥1,234.50'],
  [fmtMoney, -1234.5, '-￥1,234.50'],
  [fmtMoney, -0.004, '￥0.00'],
  [fmtMoney, null, '—'],
  [fmtRate, 0.1234, '12.3%'],
  [fmtRate, 2, '200.0%'],
  [fmtRate, -0.0001, '-0.0%'],
  [fmtPct, 12.34, '12.3%'],
  [fmtPct, undefined, '—'],
])('%o formats %o as %s', (format, value, text) => {
  expect(format(value)).toBe(text)
})
