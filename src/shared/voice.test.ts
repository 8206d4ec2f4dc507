/*
 * Checks that `parseVoicePrefs` keeps just the two known fields, even when both are falsy, or
 * gives null.
 */
import { expect, test } from 'vitest'
import { parseVoicePrefs } from './voice'

test('voice settings with an invalid volume or on/off value are refused, and unknown fields are dropped', () => {
  expect(parseVoicePrefs({ enabled: false, volume: 0, more: 1 })).toEqual({
    enabled: false,
    volume: 0,
  })
  // 101 is just past the limit; 50.5 is in range but not whole.
  const refused = [
    { enabled: true, volume: 101 },
    { enabled: true, volume: 50.5 },
    { enabled: 'no', volume: 50 },
    null,
  ]
  expect(refused.map(parseVoicePrefs)).toEqual(refused.map(() => null))
})
