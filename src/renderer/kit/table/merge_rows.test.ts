import { expect, test } from 'vitest'
import { longestIncreasing, mergeRows } from './merge_rows'

const rowsOf = (keys: string) => [...keys].map((key) => ({ key, row: key, isRemoved: false }))

test.each([
  ['stays in place when it is removed', 'abcd', 'ad', 'a(b)(c)d'],
  ['stays in place when it is moved', 'abcd', 'dabc', 'abcd'],
  ['follows the row before it when it is added', 'abc', 'xacyz', 'xa(b)cyz'],
  ['is shown above the removed rows when it replaces all of them', 'ab', 'xy', 'xy(a)(b)'],
])('a row %s', (_, before, now, merged) => {
  const rows = mergeRows(rowsOf(before), rowsOf(now))
  expect(rows.map(({ key, isRemoved }) => (isRemoved ? `(${key})` : key)).join('')).toBe(merged)
})

test('rows removed one after the other stay in place, and can return as normal rows', () => {
  const first = mergeRows(rowsOf('abc'), rowsOf('bc'))
  const second = mergeRows(first, rowsOf('ac'))
  expect(second.map(({ isRemoved }) => isRemoved)).toEqual([false, true, false])
})

test('the longest increasing subsequence gives the rows that kept their order', () => {
  expect([...longestIncreasing([3, 0, 1, 5, 2])]).toEqual([0, 1, 2])
})
