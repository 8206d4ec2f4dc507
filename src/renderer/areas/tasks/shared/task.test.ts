/*
 * Tests how raw records from the service become tasks, and the texts derived from them: tier,
 * status, shop, evidence and the parts of the detail text. `taskWith` changes single fields of one
 * valid record, so each test shows only what matters to it.
 */
import { describe, expect, test } from 'vitest'
import { detailParts } from '../detail/texts/task_detail_parts'
import { canDo, latestEvidence, shopText, statusText, taskOf, taskPageOf } from './task'
import type { Task } from './task'

/**
 * Holds the required fields. `nudge` is allowed here, so a refusal to nudge must come from the
 * tier.
 */
const RAW = { id: 7, title: '补货', detail: '', status: 'open', actions: ['claim', 'nudge'] }
const taskWith = (more: object) => taskOf({ ...RAW, ...more }) as Task

test('a page with a malformed task is rejected, and a missing total or cursor gets a default', () => {
  // One null `detail` rejects the page although the other task is valid.
  expect(taskPageOf({ items: [RAW, { ...RAW, detail: null }] })).toBeNull()
  expect(taskPageOf({ items: [RAW] })).toMatchObject({ total: 1, counts: {}, next: null })
  expect(taskPageOf({ items: [], total: 3, next_cursor: '' })).toMatchObject({
    total: 3,
    next: null,
  })
})

test('a task of the tier 知会 is never overdue or nudged, and a missing or unknown tier follows from the urgency', () => {
  const info = taskWith({ tier: 'info', overdue: true, status_label: '已逾期' })
  expect([info.overdue, info.tierLabel, statusText(info), canDo(info, 'nudge')]).toEqual([
    false,
    '知会',
    '待处理',
    false,
  ])
  // With no tier, `urgent` gives `must`; the unknown tier `soon` is ignored and `normal` gives
  // `week`.
  const tiers = [{ urgency: 'urgent' }, { tier: 'soon', urgency: 'normal' }].map(taskWith)
  expect(tiers.map(({ tier }) => tier)).toEqual(['must', 'week'])
})

test.each([
  ['no shop', { shop_code: '' }, '不分店'],
  ['no shop name', { shop_code: 'tm_1', shop_name: null }, '店铺名称缺数'],
  [
    'a reason for the missing shop name',
    { shop_code: 'tm_1', shop_name_reason: '没有权限看店名' },
    '没有权限看店名',
  ],
  ['a shop name', { shop_code: 'tm_1', shop_name: '旗舰店' }, '旗舰店'],
])('a task with %s shows the shop as $2', (_, shop, text) => {
  expect(shopText(taskWith(shop))).toBe(text)
})

test('history entries name the person who acted, and the latest evidence skips blank entries', () => {
  // Covers an actor sent as a record and one sent as a name. The entry 3 is no record and is
  // dropped, and the blank evidence of the later entry is passed over.
  const { trail } = taskWith({
    timeline: [
      { action: 'report', actor: { name: '周宁' }, evidence: ' 截图 ' },
      { action: 'submit', actor: '周宁', evidence: ' ' },
      3,
    ],
  })
  expect(trail.map(({ actor }) => actor)).toEqual(['周宁', '周宁'])
  expect(latestEvidence(trail)).toBe('截图')
})

describe("a task's detail text is split into parts", () => {
  test('by the labels of its lines, and a label without text keeps the earlier value', () => {
    // Mixes full-width and ASCII colons. The second 看到 is empty and must not erase the first, the
    // 预期 line appears in none of the parts, and the line without a label goes to `other`.
    const detail =
      'AI 判断：库存不足\n看到：只够 4 天\n看到：\n预期：少断货\n\n先问仓库\n回头看: 下周'
    expect(detailParts(detail)).toEqual({
      saw: '只够 4 天',
      judge: '库存不足',
      steps: [],
      verify: '下周',
      other: ['先问仓库'],
    })
  })

  test.each([
    ['1. 问价；2、下单', ['问价', '下单']],
    ['1. 问价；比三家；2. 下单', ['问价；比三家', '下单']],
    ['问价；下单；', ['问价', '下单']],
    ['1.5 折起；先报价', ['1.5 折起', '先报价']],
  ])('the steps %j become $1', (value, steps) => {
    // Where steps are numbered, a semicolon inside a step doesn't split it; without numbers,
    // semicolons separate the steps. The 1. in 1.5 is not a step number.
    expect(detailParts(`怎么做：${value}`).steps).toEqual(steps)
  })
})
