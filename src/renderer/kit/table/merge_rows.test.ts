import { expect, test } from 'vitest'
import { longestIncreasing, mergeRows } from './merge_rows'

const rowsOf = (keys: string) => [...keys].map((key) => ({ key, row: key, isRemoved: false }))

test.each([
  ['removed rows stay in place', 'abcd', 'ad', 'a(b)(c)d'],
  ['moved rows stay in their old place', 'abcd', 'dabc', 'abcd'],
  [
    'added rows are put after the row that precedes them in the new list',
    'abc',
    'xacyz',
    'xa(b)cyz',
  ],
  ['new rows are above the old rows if all old rows were removed', 'ab', 'xy', 'xy(a)(b)'],
])('when the rows of a hovered list change, %s', (_, before, now, merged) => {
  const rows = mergeRows(rowsOf(before), rowsOf(now))
  expect(rows.map(({ key, isRemoved }) => (isRemoved ? `(${key})` : key)).join('')).toBe(merged)
})

test('a removed row that is added again becomes a normal row in its old place', () => {
  const first = mergeRows(rowsOf('abc'), rowsOf('bc'))
  const second = mergeRows(first, rowsOf('ac'))
  expect(second.map(({ isRemoved }) => isRemoved)).toEqual([false, true, false])
})

test('the longest increasing subsequence gives the rows that kept their order', () => {
  expect([...longestIncreasing([3, 0, 1, 5, 2])]).toEqual([0, 1, 2])
})
