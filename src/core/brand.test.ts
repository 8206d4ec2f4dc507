import { expect, test } from 'vitest'
import { brandMark, brandTitle } from './brand'

const person = (roles: string[], company_name: string | null) => ({
  roles: roles.map((role) => ({ role })),
  company_name,
})

test.each([
  ['nobody signed in', null, '岚禾百货·OA'],
  ['head office', person(['operator', 'hq'], '橙溪'), '岚禾百货（总部）·OA'],
  ['administrator', person(['platform_admin'], ''), '岚禾百货（总部）·OA'],
  ['boss who also administers', person(['platform_admin', 'branch_boss'], '橙溪'), '橙溪·OA'],
  ['company without a name', person(['branch_boss'], ''), '岚禾百货·OA'],
  ['unknown role', person(['visitor'], null), '岚禾百货·OA'],
])('%s', (_, who, title) => {
  expect(brandTitle(who)).toBe(title)
})

test('a mark is one whole character, also of an empty brand', () => {
  expect(['橙溪·OA', '𠮷野', ''].map(brandMark)).toEqual(['橙', '𠮷', '岚'])
})
