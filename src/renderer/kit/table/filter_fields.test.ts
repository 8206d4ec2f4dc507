import { expect, test } from 'vitest'
import { boxWidth, fitOnOneLine } from './filter_fields'
import type { FilterField } from './filter_fields'

const options = ['全部', '必办', '本周', '知会'].map((label) => ({ value: label, label }))
const TIER = { key: 'tier', label: '档位', options }

test('the options of a choice filter are shown side by side only if all filters fit on one line', () => {
  const fields: readonly FilterField[] = [
    { ...TIER, kind: 'choice' },
    { key: 'keyword', label: '搜索', kind: 'search', hint: '搜任务' },
  ]
  expect([300, 400].map((width) => fitOnOneLine(fields, width))).toEqual([false, true])
})

test('a select box is as wide as its longest option, up to a maximum, or as the chosen option if one is given', () => {
  const wide = (label: string) => boxWidth({ ...TIER, options: [{ value: 1, label }] })
  expect(wide('全部来源')).toBeGreaterThan(boxWidth(TIER))
  expect(wide('橙'.repeat(9))).toBe(wide('橙'.repeat(99)))
  const many = [...options, { value: 1, label: '全部来源' }]
  expect(boxWidth({ ...TIER, options: many }, '必办')).toBe(boxWidth(TIER))
})
