import { expect, test } from 'vitest'
import { leaveRooms, NO_ROOMS, roomsInSight } from './empty_rooms'
import type { Rooms } from './empty_rooms'

const leave = (rooms: Rooms, before: string, now: string) =>
  leaveRooms(rooms, seenOf(before), [...now], () => 10, true)
const seenOf = (keys: string) => [...keys].map((key) => ({ key, height: 10 }))
/** Each letter where it stands, in tens of pixels. */
function places(keys: string, rooms: Rooms) {
  const drawn = [...keys].map((key) => '.'.repeat((rooms.get(key) ?? 0) / 10) + key)
  return drawn.join('') + '.'.repeat((rooms.get(null) ?? 0) / 10)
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
  expect(places(now, leave(NO_ROOMS, before, now))).toBe(drawn)
})

test('rooms add up while one row goes after the other, until something takes them', () => {
  const first = leave(NO_ROOMS, 'abcd', 'acdef')
  expect(places('acdef', first)).toBe('a.cdef')
  const second = leave(first, 'acd', 'aef')
  expect(places('aef', second)).toBe('a...ef')
  expect(places('abef', leave(second, 'ae', 'abef'))).toBe('ab..ef')
})

test('of a room stays what one sees of it, and all others go', () => {
  const rooms = new Map([
    ['a', 30],
    ['b', 100],
    ['c', 40],
  ])
  const tops = { a: 0, b: 40, c: 150 }
  const cut = (from: number, to: number) =>
    Object.fromEntries(
      roomsInSight(rooms, { from, to }, (key) => tops[key as keyof typeof tops]),
    ) as object
  expect(cut(0, 300)).toEqual({ a: 30, b: 100, c: 40 })
  expect(cut(20, 100)).toEqual({ a: 10, b: 60 })
  expect(cut(60, 160)).toEqual({ b: 80, c: 10 })
  expect(cut(60, 100)).toEqual({ b: 80 })
  expect(cut(140, 150)).toEqual({})
})
