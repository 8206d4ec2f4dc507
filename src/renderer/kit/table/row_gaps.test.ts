import { expect, test } from 'vitest'
import { leaveGaps, NO_GAPS, visibleGaps } from './row_gaps'
import type { RowGaps } from './row_gaps'

const leave = (gaps: RowGaps, before: string, now: string) =>
  leaveGaps(gaps, seenOf(before), [...now], () => 10, true)
const seenOf = (keys: string) => [...keys].map((key) => ({ key, height: 10 }))
/** Each letter where it stands, in tens of pixels. */
function places(keys: string, gaps: RowGaps) {
  const drawn = [...keys].map((key) => '.'.repeat((gaps.get(key) ?? 0) / 10) + key)
  return drawn.join('') + '.'.repeat((gaps.get(null) ?? 0) / 10)
}

test.each([
  ['one goes', 'abcd', 'bcd', '.bcd'],
  ['several go', 'abcd', 'ad', 'a..d'],
  ['the last one goes', 'abcd', 'abc', 'abc.'],
  ['one moves down', 'abcd', 'bcda', '.bcda'],
  ['one moves down by one', 'abcd', 'bacd', '.bacd'],
  ['one moves up', 'abcd', 'dabc', 'dabc.'],
  ['one goes with the heading that bears its name', 'Aabc', 'Bbc', 'B.bc'],
  ['all go', 'abcd', 'xy', 'xy'],
])('%s', (_, before, now, drawn) => {
  expect(places(now, leave(NO_GAPS, before, now))).toBe(drawn)
})

test('gaps add up while one row goes after the other, until something takes them', () => {
  const first = leave(NO_GAPS, 'abcd', 'acdef')
  expect(places('acdef', first)).toBe('a.cdef')
  const second = leave(first, 'acd', 'aef')
  expect(places('aef', second)).toBe('a...ef')
  expect(places('abef', leave(second, 'ae', 'abef'))).toBe('ab..ef')
})

test('of a gap stays what one sees of it, and all others go', () => {
  const gaps = new Map([
    ['a', 30],
    ['b', 100],
    ['c', 40],
  ])
  const tops = { a: 0, b: 40, c: 150 }
  const cut = (from: number, to: number) =>
    Object.fromEntries(
      visibleGaps(gaps, { from, to }, (key) => tops[key as keyof typeof tops]),
    ) as object
  expect(cut(0, 300)).toEqual({ a: 30, b: 100, c: 40 })
  expect(cut(20, 100)).toEqual({ a: 10, b: 60 })
  expect(cut(60, 160)).toEqual({ b: 80, c: 10 })
  expect(cut(60, 100)).toEqual({ b: 80 })
  expect(cut(140, 150)).toEqual({})
})
