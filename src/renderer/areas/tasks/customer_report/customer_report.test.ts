/*
 * Checks how responses of the report service become report data or a failure text, and which tasks
 * have such a report. `report` builds a valid response whose parts contain gaps on purpose, and
 * tests override single parts to make it invalid.
 */
import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { sampleTask, sentRows } from '../action/testing'
import { isCustomerReportTask, isWorthRetry, readCustomerReport } from './customer_report'
import { trendWindowOf } from './order_trend'

/**
 * The second trend day has no date and the last item is blank, so both are dropped. `{}` is kept
 * as an item without a name. `available: 'yes'` is not `true`, so the history counts as missing.
 */
const report = (more: object = {}) => ({
  ok: true,
  data: {
    kind: 'wholesale',
    as_of: '2026-03-15',
    customer: { name: ' 悦邻 ' },
    trend: { available: true, days: [{ date: '2026-03-14', orders: 3 }, { orders: 1 }] },
    platforms: {
      available: true,
      rows: [
        { platform: '天猫', share: 0.2 },
        { platform: '线下' },
        { platform: '1688', share: 0.5 },
      ],
    },
    items: { available: true, rows: ['茶杯', { sku: 'A1' }, {}, ' '] },
    history: { available: 'yes' },
    ar: { oldest_open_date: '2026-03-01', receipts: { available: false, reason: '没对上账' } },
    ...more,
  },
})

test('each part of a customer report has data or the reason why they are missing, and platforms are sorted by share', () => {
  const { data } = readCustomerReport(okResponse(report()))
  expect(data).toMatchObject({
    customer: '悦邻',
    trend: { rows: [{ date: '2026-03-14', orders: 3 }] },
    items: { rows: ['茶杯', 'A1', '品名缺数'] },
    history: { rows: null, lacks: '接口没有说明原因' },
    receivables: {
      lacks: '',
      openDays: 14,
      termDays: 2,
      termSource: '未设账期，业务默认 2 天',
      receipts: { rows: null, lacks: '没对上账' },
    },
  })
  // A platform without a share is placed after those with one.
  expect(data?.platforms.rows?.map(({ platform }) => platform)).toEqual(['1688', '天猫', '线下'])
  // The window runs from 2026-03-02 to 2026-03-15, and only 2026-03-14 has a count, so 13 of 14
  // days are missing.
  expect(trendWindowOf(data?.trend.rows ?? [], 14, '2026-03-15').missing).toBe(13)
})

// Failures can come as an HTTP status or as `ok: false` in a successful response. The last two
// rows claim success, but their unknown kind or empty date makes the report unusable.
test.each([
  [errorResponse(404), '客户报告还没开通', false],
  [errorResponse(500), '暂时取不到，稍后重试', true],
  [okResponse({ ok: false, reason: 'no_permission' }), '没有权限看这个客户的报告', false],
  [okResponse({ ok: false, reason: 'not_found', message: ' ' }), '分析系统里查不到这张单', false],
  [okResponse(report({ kind: 'other' })), '暂时取不到，稍后重试', true],
  [okResponse(report({ as_of: '' })), '暂时取不到，稍后重试', true],
])(
  'a response with status $status and no valid report shows $1 (offers a retry: $2)',
  (response, text, isWorth) => {
    const state = readCustomerReport(response)
    expect([state.data, state.text, isWorthRetry(state)]).toEqual([null, text, isWorth])
  },
)

// The third task has a category that would qualify, but its rows rule it out.
test('tasks about one customer have a customer report, and tasks that are split into rows have none', () => {
  const tasks = [
    { module: '催账' },
    { need_recall: true },
    { card_category: 'cust_lapse', rows: sentRows({}) },
  ]
  expect(tasks.map((task) => isCustomerReportTask(sampleTask(task)))).toEqual([true, true, false])
})
