/*
 * Checks how usage records become sorted rows with bars and shares, and which days are requested
 * for a period. The row tests parse small responses through `read`, while the last test drives the
 * whole model with a stub that records its queries.
 */
import { expect, test } from 'vitest'
import { createTestDeps } from '../../../base/model_kit/testing'
import { manageRange } from '../records/manage_range'
import type { SumsQuery } from '../records/manage_range'
import { dataResponse } from '../records/testing'
import { createUsage } from './usage_model'
import { lacksOf, shortLabel, totalOf, usageOf } from './usage_rows'

const page = (label: string, count: unknown) => ({ label, count, people: 2 })
const read = (pages: readonly object[], more: object = {}) => {
  const usage = usageOf({ pages, actions: [], daily_active: [], active_people: 3, ...more })
  if (!usage) throw new Error('test data not parsed')
  return usage
}

// The counts add up to 100 and the largest is 50, so 30 visits give a share of 30% but a bar of
// 60.
test('pages are sorted by visits and show their share, and a missing count is not shown as 0', () => {
  const { pages } = read([page('a', 20), page('b', 50), page('c', 30)])
  expect(pages.map(({ label, bar, share }) => [label, bar, share])).toEqual([
    ['b', 100, '50%'],
    ['c', 60, '30%'],
    ['a', 40, '20%'],
  ])
  // A missing count sorts after a real 0. The known counts add up to 0 here, and the share is then
  // 0% instead of a division by zero.
  const gaps = read([page('经营分析 · x', null), page('', 0)], { active_people: 'many' })
  expect(gaps.pages.map((row) => [row.label, row.system, row.share])).toEqual([
    ['页面名称缺数', 'OA', '0%'],
    ['经营分析 · x', '经营分析', '缺数'],
  ])
  expect(gaps.pages.map(shortLabel)).toEqual(['页面名称缺数', 'x'])
  expect(totalOf(gaps.pages)).toBeNull()
  // The features aren't listed as missing: an empty list has the total 0, not null.
  expect(lacksOf(gaps)).toBe('暂时没有这项数据：页面进入记录、活跃人数。')
  expect(usageOf({ pages: {}, actions: [], daily_active: [] })).toBeNull()
})

test('a period of 3 days includes today, and an unsupported period gives no range', () => {
  // Three days up to 2025-01-01 start on 2024-12-30, because today is one of them.
  const ranges = ['3d', '7d', 'month', 'today', 'quarter'].map((key) =>
    manageRange('2025-01-01', key),
  )
  expect(ranges.map((range) => range?.from)).toEqual([
    '2024-12-30',
    '2024-12-26',
    '2025-01-01',
    undefined,
    undefined,
  ])
})

test('usage is requested for the selected company and period, and an unsupported period is refused', async () => {
  const { deps, view } = createTestDeps()
  const queries: SumsQuery[] = []
  const { usage } = createUsage({
    ...deps,
    ask(query) {
      queries.push(query)
      return Promise.resolve(dataResponse({ pages: [], actions: [], daily_active: [] }))
    },
  })
  await usage.load()
  view.company = 'SH02'
  await usage.load()
  view.period = 'today'
  await usage.load()
  const week = { start: '2026-02-24', end: '2026-03-02' }
  // There are three loads but only two queries, since the unsupported period is refused before a
  // request is made.
  expect(queries).toEqual([week, { ...week, company_id: 'SH02' }])
  expect(usage.state.text).toBe('统计日期无效，请重新选择周期')
})
