import { expect, test } from 'vitest'
import { chartTwoDp } from './chart_values'

const label = { show: true }

test('chart tooltips and labels format numbers, and show a dash for missing values', () => {
  const option = {
    tooltip: { trigger: 'axis' },
    series: [{ label }, { type: 'scatter', label }, { type: 'pie', label }, { label: {} }],
  }
  const { tooltip, series } = chartTwoDp(option) as unknown as {
    tooltip: { valueFormatter: (value: unknown) => unknown }
    series: { label: { formatter?: (point: unknown) => unknown } }[]
  }
  expect([1234.567, '缺数', null, undefined, '-', NaN].map(tooltip.valueFormatter)).toEqual([
    '1,234.57',
    '缺数',
    ...Array<string>(4).fill('—'),
  ])
  expect(series[0]?.label.formatter?.({ value: 1200 })).toBe('1,200')
  expect(series[1]?.label.formatter?.({ value: [3, 4.5] })).toBe('4.5')
  expect(series.slice(2)).toEqual(option.series.slice(2))
  expect(option.tooltip).toEqual({ trigger: 'axis' })
})

test('a chart with its own formatters is left unchanged', () => {
  const formatter = () => ''
  const option = { tooltip: { formatter }, series: { label: { show: true, formatter } } }
  expect(chartTwoDp(option)).toEqual(option)
  expect(chartTwoDp(null)).toBeNull()
})
