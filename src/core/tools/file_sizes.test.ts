/*
 * Checks the unit and the rounding of file sizes and download progress.
 */
import { expect, test } from 'vitest'
import { progressSizeText, sizeText } from './file_sizes'

test('file sizes are shown in the largest unit that fits, progress in the unit of the total', () => {
  // One byte below 1024 ** 2 still uses the smaller unit, and 1023.999 rounds to 1024.0.
  const sizes = [0, 1536, 1024 ** 2 - 1, 1024 ** 2, 3 * 1024 ** 3]
  expect(sizes.map(sizeText)).toEqual([
    '0.0 千字节',
    '1.5 千字节',
    '1024.0 千字节',
    '1.0 兆',
    '3.0 吉',
  ])
  expect(progressSizeText(512 * 1024, 2 * 1024 ** 2)).toBe('0.5 / 2.0 兆')
  expect(progressSizeText(512, 0)).toBe('')
})
