/*
 * Checks that rows outside the given keys neither lose their ticks nor affect the result.
 */
import { expect, test } from 'vitest'
import { ticksAmong, withTicks } from './table_ticks'

test('ticking or unticking some rows keeps the ticks of all others', () => {
  const ticked = new Set([1, 7])
  const all = withTicks(ticked, [1, 2, 3], true)
  expect([...all].sort()).toEqual([1, 2, 3, 7])
  expect([...withTicks(all, [1, 2, 3], false)]).toEqual([7])
  // `withTicks` works on a copy, so the set passed in must be unchanged.
  expect([...ticked]).toEqual([1, 7])
})

test.each([
  [[], 'none'],
  [[9], 'none'],
  [[1, 9], 'some'],
  [[1, 2], 'all'],
])('with the ticks %j, %s of the rows 1 and 2 are ticked', (ticked, state) =>
  expect(ticksAmong(new Set(ticked), [1, 2])).toBe(state),
)
