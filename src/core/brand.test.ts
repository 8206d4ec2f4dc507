/*
 * Checks the client's title for different roles, and the character used as its logo.
 */
import { expect, test } from 'vitest'
import { brandMark, brandTitle } from './brand'

const person = (roles: string[], company_name: string | null) => ({
  roles: roles.map((role) => ({ role })),
  company_name,
})

// With several roles one decides, whatever their order: the boss who is also an administrator gets
// 橙溪, not the head office.
test.each([
  ['a signed-out client', null, '岚禾百货·OA'],
  ['head office', person(['operator', 'hq'], '橙溪'), '岚禾百货（总部）·OA'],
  ['an administrator', person(['platform_admin'], ''), '岚禾百货（总部）·OA'],
  [
    'a boss who is also an administrator',
    person(['platform_admin', 'branch_boss'], '橙溪'),
    '橙溪·OA',
  ],
  ['a boss of a company without a name', person(['branch_boss'], ''), '岚禾百货·OA'],
  ['an unknown role', person(['visitor'], null), '岚禾百货·OA'],
])('the client title for %s', (_, who, title) => {
  expect(brandTitle(who)).toBe(title)
})

// "𠮷" takes two UTF-16 units, so `brand[0]` would return half a character.
test('brandMark returns the first whole character, and a default for an empty brand', () => {
  expect(['橙溪·OA', '𠮷野', ''].map(brandMark)).toEqual(['橙', '𠮷', '岚'])
})
