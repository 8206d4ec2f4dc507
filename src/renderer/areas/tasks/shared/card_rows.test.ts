import { expect, test } from 'vitest'
import {
  cardRowsOf,
  cardRowsTable,
  filterCardRows,
  jstResultText,
  rowLabel,
  rowShops,
} from './card_rows'

const rows = cardRowsOf([
  {
    row_key: 'k1',
    columns: { 客户: 'k1', 商品名: '保温杯', 日期: '2026-10-26' },
    shop_code: 'tm_1',
  },
  { row_key: 'k2', columns: { 客户: 'customer:123', 金额: 9, 到货: true }, shop_code: 'erp:9' },
  { row_key: 'k3', columns: { 客户: 'a|b', 金额: null }, status: 'done', shop_code: '' },
  { row_key: 'k4' },
])

test('task rows are labelled by name and date or else numbered, and all shops without collected data share one filter option', () => {
  expect(rows.map(rowLabel)).toEqual(['保温杯 · 2026-10-26', '第 2 行', '第 3 行'])
  expect(rowShops(rows)).toEqual(['tm_1', '__offline__'])
})

test('task rows are filtered by displayed text, shop and status, and 第 10 行 sorts after 第 9 行', () => {
  const all = { query: '', status: '', shop: '' }
  const keys = (filters: object, sort = 'row_key', direction = 'asc') =>
    filterCardRows(rows, { ...all, ...filters }, sort, direction).map(({ rowKey }) => rowKey)
  expect([keys({ query: ' 是' }), keys({ shop: '__offline__' }), keys({ status: 'done' })]).toEqual(
    [['k2'], ['k2'], ['k3']],
  )
  const many = cardRowsOf(
    Array.from({ length: 10 }, (_, at) => ({ row_key: `r${at + 1}`, columns: {} })),
  )
  expect(filterCardRows(many, all, 'row_key', 'asc').at(-1)?.rowKey).toBe('r10')
})

test('the exported table has the chosen columns and keeps values such as true unchanged', () => {
  const [head, , second] = cardRowsTable(rows, ['到货'])
  expect(head?.slice(3, 6)).toEqual(['店码', '到货', '要办什么'])
  expect(second?.[4]).toBe(true)
})

test.each([
  [{ decision_code: 'follow', assigned_shop_code: 'tm_1' }, '跟进 → 店铺名称缺数'],
  [{ decision_code: 'not_follow', skip_reason_code: 'no_margin' }, '不跟：价格没空间'],
  [{ action_codes: ['listed', 'x'] }, '上架同款、x'],
  [{}, ''],
])('a product follow-up row with %j shows the result "%s"', (more, text) => {
  const read = cardRowsOf([{ row_key: 'k', columns: {}, ...more }])
  expect(read.map(jstResultText)).toEqual([text])
})
