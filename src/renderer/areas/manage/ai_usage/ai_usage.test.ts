/*
 * Checks the parsing and formatting of AI usage on one sample response, then the model's access
 * rule and its choice of export. The sample has no by_model, which leads both to null models and
 * to the export by person.
 */
import { expect, test } from 'vitest'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { dataResponse } from '../records/testing'
import { shortTime } from '../shared/manage_texts'
import { createAiUsage } from './ai_usage_model'
import { aiUsageOf, moneyText } from './ai_usage_rows'

/**
 * The second person has calls instead of asks and a company that by_company doesn't list; the
 * third has no company at all.
 */
const USAGE = {
  total: { asks: 3, cost_text: '￥1,234.5' },
  by_person: [
    { name: '程小溪', company_id: 'SH01', asks: 2, cost: 12, last_used_at: '2025-11-02T00:30:00Z' },
    { company_id: 'SH09', calls: 1 },
    { name: '范一帆' },
  ],
  by_company: [{ company_id: 'SH01', company_name: '橙溪' }],
}

test('amounts and times are formatted, and unreadable amounts are shown as —', () => {
  // -0.001 is rounded to zero without a minus sign. 1.2.3 consists of permitted characters but
  // isn't a number.
  const money = [12, '￥1,234.5', -0.001, '免费', '1.2.3', '', null]
  expect(money.map(moneyText)).toEqual(['￥12.00', '￥1,234.50', '￥0.00', '—', '—', '—', '—'])
  expect(['2025-11-02T00:30:00Z', null, '昨天'].map(shortTime)).toEqual([
    '11-02 08:30',
    '—',
    '昨天',
  ])
})

test('AI usage by person has placeholders for missing data, and an invalid total is rejected', () => {
  const usage = aiUsageOf(USAGE)
  expect(usage).toMatchObject({ calls: 3, cost: '￥1,234.50', models: null })
  expect(
    usage?.people.map(({ name, company, calls, cost, last }) => [name, company, calls, cost, last]),
  ).toEqual([
    ['程小溪', '橙溪', 2, '￥12.00', '11-02 08:30'],
    ['姓名缺数', '未登记公司', 1, '—', '—'],
    ['范一帆', '未归属公司', null, '—', '—'],
  ])
  // The total must be a whole number, not negative and not text.
  for (const asks of [2.5, -1, '3']) expect(aiUsageOf({ ...USAGE, total: { asks } })).toBeNull()
})

test('only administrators request AI usage, and the export is by person if usage by model is missing', async () => {
  const { deps, world, saved } = createTestDeps(personOf('hq'))
  let requestCount = 0
  const model = createAiUsage({
    ...deps,
    ask() {
      requestCount += 1
      return Promise.resolve(dataResponse(USAGE))
    },
  })
  await model.usage.load()
  expect([requestCount, model.usage.state.text]).toEqual([0, '没有权限查看'])

  // The administrator role still counts while viewing as head office. The same model picks up the
  // new person.
  world.me = personOf('platform_admin', { viewing_as: true, view_role: 'hq' })
  await model.usage.load()
  model.exportUsage()
  expect(saved[0]?.[0]).toBe('人员用量_2026-03-02.csv')
})
