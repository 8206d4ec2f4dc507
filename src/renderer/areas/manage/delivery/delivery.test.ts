/*
 * Tests the delivery model with a fake service that logs each request by name. `openDelivery` sets
 * the role and the answers, and tests call `refresh` themselves before looking at the result.
 * Confirmations are recorded, not carried out, so a release takes two steps: asking, then calling
 * `run` on the recorded question. The last test covers the texts for held-back reminders without a
 * model.
 */
import { expect, test } from 'vitest'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import type { Question } from '../../../kit/dialogs/confirm'
import { dataResponse, manageResponses } from '../records/testing'
import { heldText, reasonText } from '../shared/held_back'
import { createDelivery } from './delivery_model'
import { ruleState } from './delivery_rules'

/**
 * Builds a valid rule as the service sends it. A company of '*' gives the row that stays visible
 * whichever company is selected.
 */
const rule = (company_id: string, target: string, more: object = {}) => ({
  id: 1,
  source_code: 'fenxi',
  category: '财务',
  company_id,
  target_type: 'role',
  target,
  enabled: true,
  ...more,
})
/**
 * The first and fourth rules differ in `enabled` alone. They share one cell, and the table test
 * expects the enabled one to win over the later disabled one.
 */
const RULES = [
  rule('*', 'branch_boss'),
  rule('SH03', '许青', { target_type: 'person' }),
  rule('*', 'hq', { enabled: false }),
  rule('*', 'branch_boss', { enabled: false }),
  rule('SH02', 'auditor'),
]
const held = (id: number, company_id: string, reason: unknown = '店铺没有负责人') => ({
  id,
  source_code: 'fenxi',
  company_id,
  reason,
  created_at: '2026-03-01T08:00:00+08:00',
})

function openDelivery({
  role = 'platform_admin',
  rules = dataResponse(RULES),
  released = dataResponse({ recipients: 3 }),
} = {}) {
  const { deps, view, recorded: toasts } = createTestDeps(personOf(role))
  const requests: string[] = []
  // Kept in a changeable object, unlike `rules` and `released`, so that a test can make the reload
  // after a release fail.
  const service = { heldBack: dataResponse([held(1, 'SH02'), held(2, 'SH03')]) }
  const note = (name: string, result: typeof rules) => {
    requests.push(name)
    return Promise.resolve(result)
  }
  const questions: Question[] = []
  const model = createDelivery({
    ...deps,
    manage: manageResponses({ companies: [{ id: 'SH02', name: '远帆' }] }),
    delivery: {
      rules: () => note('rules', rules),
      heldBack: () => note('held back', service.heldBack),
      release: (id) => note(`release ${String(id)}`, released),
    },
    // Answers yes but doesn't call `run`, so no release is sent until the test does it.
    ask: (question) => {
      questions.push(question)
      return Promise.resolve(true)
    },
  })
  return { model, view, toasts, requests, questions, service }
}

test('delivery rules are grouped by source, category and company, with a column for each receiver', async () => {
  const { model, view } = openDelivery()
  await model.refresh()
  // Turns each row into its company followed by one state per receiver. It is a function because
  // the table changes with the selected company.
  const states = () =>
    model.table.rows.map((row) => [
      row.company,
      ...model.table.receivers.map(({ key }) => ruleState(row, key)),
    ])
  expect(model.table.receivers.map(({ label }) => label)).toEqual([
    '分公司老板',
    '总部',
    '指定人员 许青',
    'auditor',
  ])
  // Rows follow the first appearance of each company in `RULES`. '规则已关闭' marks a rule that exists
  // but is disabled, as opposed to no rule at all.
  expect(states()).toEqual([
    ['*', '允许投递', '规则已关闭', '未配规则', '未配规则'],
    ['SH03', '未配规则', '未配规则', '允许投递', '未配规则'],
    ['SH02', '未配规则', '未配规则', '未配规则', '允许投递'],
  ])

  // The rule for SH03 drops out and takes the column of its receiver with it, so three of the four
  // columns remain.
  view.company = 'SH02'
  expect(states().map(([company, ...cells]) => [company, cells.length])).toEqual([
    ['*', 3],
    ['SH02', 3],
  ])
  expect(model.shown?.map(({ id }) => id)).toEqual([1])
})

test('only administrators request delivery rules and held-back reminders', async () => {
  const { model, requests } = openDelivery({ role: 'hq' })
  await model.refresh()
  // The refusal is left out of `problems` because each panel shows it itself. `shown` is null, not
  // empty, as nothing was loaded.
  expect([requests, model.problems, model.shown]).toEqual([[], '', null])
  expect(model.rules.state.text).toBe('没有权限查看投递规则')
})

test('a malformed delivery rule makes all rules fail to load, but not the held-back reminders', async () => {
  const { model } = openDelivery({
    rules: dataResponse([...RULES, rule('*', 'hq', { enabled: null })]),
  })
  // `enabled: null` in one rule is enough to reject the whole list, so a partly read table can't
  // pass for a complete one.
  await model.refresh()
  expect(model.problems).toBe('投递规则：数据服务暂时不可用，收到的数据不完整，请稍后刷新')
  expect(model.shown).toHaveLength(2)
})

// Each case gives the service's answer, what `run` returns, the toasts, and the ids left in the
// list. An answer without a count still removes the row, since the release itself succeeded, but
// reports an error.
test.each([
  [dataResponse({ recipients: 3 }), null, ['success: 已提交补发，接收人数 3 人'], [2]],
  [dataResponse({ recipients: 0 }), null, ['success: 已提交补发，接收人数 0 人'], [1, 2]],
  [dataResponse({}), null, ['error: 数据服务暂时不可用，收到的数据不完整，请稍后刷新'], [2]],
  [dataResponse(null, 404), '这条提醒已经不在隔离区了', [], [1, 2]],
])(
  'releasing a held-back reminder reports the result, and keeps the row if nobody received it',
  async (released, problem, expected, left) => {
    const { model, toasts, requests, questions, service } = openDelivery({ released })
    await model.refresh()
    const [first] = model.shown ?? []
    if (first) await model.release(first)
    expect(questions[0]?.text).toBe('经营分析 · 远帆 · 店铺没有负责人')
    // Drops the requests of the first load, so that the check below sees the release and its
    // reload alone.
    requests.length = 0
    // With the reload failing, the rows that remain show what the model removed by itself.
    service.heldBack = dataResponse(null, 503)
    expect(await questions[0]?.run?.()).toBe(problem)
    expect(toasts).toEqual(expected)
    expect(requests).toEqual(['release 1', 'held back'])
    expect(model.shown?.map(({ id }) => id)).toEqual(left)
  },
)

test('technical reasons are replaced by a general one, and the time held back is shown in days', () => {
  const row = { id: 1, source: 'fenxi', companyId: null, createdAt: '', reason: '' }
  const reasons = ['企业微信没有绑定', 'route_missing', 'ERP 没有应答', '中台暂停', null]
  // The three middle reasons share the general text. A missing reason gets a text of its own.
  expect(reasons.map((reason) => reasonText({ ...row, reason }))).toEqual([
    '企业微信没有绑定',
    ...Array<string>(3).fill('暂时无法送达，请核实收件人和公司'),
    '隔离原因暂未提供',
  ])
  const now = Date.parse('2026-03-03T09:00:00+08:00')
  // Measured against `now`, the first is 23 hours old and the second 49 hours, which counts as 2
  // full days. The third lies in the future and the fourth isn't a date, so neither gives a
  // duration.
  const times = ['2026-03-02T10:00:00+08:00', '2026-03-01T08:00:00+08:00', '2026-03-04', 'soon']
  expect(times.map((createdAt) => heldText({ ...row, createdAt }, now))).toEqual([
    '不足一天',
    '2 天',
    '暂未提供',
    '暂未提供',
  ])
})
