/*
 * Checks whom a business change names: the people in charge if there are any, otherwise a text
 * that depends on the shop code.
 */
import { expect, test } from 'vitest'
import { reminder } from '../records/testing'
import { ownerOf } from './business_changes'

test('a business change names the people in charge, or shows that the shop or company has none', () => {
  const rows = [{ responsible_names: ['程小溪', '周橙'] }, { shop_code: 'x' }, {}]
  expect(rows.map((fields) => ownerOf(reminder(1, fields)))).toEqual([
    '程小溪、周橙',
    '未登记店铺负责人',
    '未登记公司负责人',
  ])
})
