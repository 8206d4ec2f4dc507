/*
 * Checks that `chartTwoDp` adds formatters only where a chart has none, and doesn't change the
 * option it is given.
 */
import { expect, test } from 'vitest'
import { chartTwoDp } from './chart_values'

const label = { show: true }

test('charts show figures as the screens do, and the option itself stays', () => {
  const option = {
    tooltip: { trigger: 'axis' },
    series: [{ type: 'bar', label }, { label }, { type: 'pie', label }, { type: 'line' }],
  }
  const drawn = chartTwoDp(option) as unknown as {
    tooltip: { valueFormatter: (value: unknown) => unknown }
    series: { label?: { formatter?: (point: object) => unknown } }[]
  }
  const { valueFormatter } = drawn.tooltip
  expect([1234.567, '缺数', null].map(valueFormatter)).toEqual(['1,234.57', '缺数', null])
  expect(drawn.series[0]?.label?.formatter?.({ value: 1200.5 })).toBe('1,200.5')
  // A point given as a list is labelled with its last entry, so 3 is ignored and 4.005 is shown as
  // 4.
  expect(drawn.series[1]?.label?.formatter?.({ value: [3, 4.005] })).toBe('4')
  // Pies aren't among the labelled types, so the label is still the same object.
  expect(drawn.series[2]?.label).toBe(label)
  expect(option.series[0]?.label).toBe(label)
  expect(option.tooltip).toEqual({ trigger: 'axis' })
})

test('formatters of a chart itself and things that are no option stay', () => {
  // Here `series` is a single object and not a list, which is accepted, too.
  const own = { tooltip: { formatter: '{c} 小时' }, series: { label: { ...label, formatter: '' } } }
  expect(chartTwoDp(own)).toEqual(own)
  expect(chartTwoDp(null)).toBe(null)
})
