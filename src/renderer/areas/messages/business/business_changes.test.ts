import { expect, test } from 'vitest'
import { shown } from '../records/testing'
import { ownerOf } from './business_changes'

test('who answers for a change is named, or who is missing', () => {
  const rows = [{ responsible_names: ['程小溪', '周橙'] }, { shop_code: 'x' }, {}]
  expect(rows.map((fields) => ownerOf(shown(1, fields)))).toEqual([
    '程小溪、周橙',
    '未登记店铺负责人',
    '未登记公司负责人',
  ])
})
