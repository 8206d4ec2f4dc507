/*
 * Checks that different spellings of a typed time give one "HH:MM" value.
 */
import { expect, test } from 'vitest'
import { readClock } from './clocks'

test.each([
  ['930 9:30 9.30 0930 09:30 ９：３０ 9点30', '09:30'],
  ['9 09 900 9点', '09:00'],
  ['123', '01:23'],
  ['2359', '23:59'],
])('readClock reads %s as %s', (typed, clock) => {
  expect(new Set(typed.split(' ').map(readClock))).toEqual(new Set([clock]))
})

// `960` splits into 9 and 60, which is no valid minute.
test.each(['', '24', '2400', '960', '9:5', '9:300', '12345', 'noon'])(
  'readClock refuses %j',
  (typed) => expect(readClock(typed)).toBeNull(),
)
