/*
 * Checks which texts count as versions, and how two versions are ordered.
 */
import { expect, test } from 'vitest'
import { compareVersions, isVersion } from './version'

test.each([
  ['1.0.0', true],
  ['0.10.200', true],
  ['1.0', false],
  ['1.02.0', false],
  ['1.0.0-beta', false],
  ['1.0.0\n', false],
  [null, false],
])('isVersion(%j) returns %s', (text, isValid) => {
  expect(isVersion(text)).toBe(isValid)
})

test('versions are compared by number, not as text, and an invalid version throws an error', () => {
  // The first differing part decides: 10 is greater than 9, although "1.10.0" sorts before "1.9.9"
  // as text.
  expect(compareVersions('1.10.0', '1.9.9')).toBe(1)
  expect(compareVersions('1.9.9', '2.0.0')).toBe(-1)
  expect(compareVersions('3.2.1', '3.2.1')).toBe(0)
  expect(() => compareVersions('3.2', '3.2.1')).toThrow('版本号必须是 x.y.z：3.2 / 3.2.1')
})
