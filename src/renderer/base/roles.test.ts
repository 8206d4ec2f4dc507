/*
 * Checks the screen role and the display names derived from a `Me` record, for a person's own view
 * and while viewing as somebody else. `person` and `viewing` build the records, and each table row
 * pairs one with its expected results.
 */
import { expect, test } from 'vitest'
import type { Me } from '../../shared/records'
import { identityText, roleNameOf, tdRoleOf, viewName } from './roles'

const person = (roles: string[], more: Partial<Me> = {}): Me => ({
  person_no: 'A1',
  company_id: 'SH03',
  company_name: '素岩',
  roles: roles.map((role) => ({ role })),
  ...more,
})
/**
 * The account itself is head office, so a row that expects `boss` or `operator` passes only if
 * `view_role` takes precedence over the account's roles.
 */
const viewing = (view_role: string, more: Partial<Me> = {}) =>
  person(['hq'], { viewing_as: true, view_role, view_company_id: 'SH03', ...more })

// Plain objects inherit a `constructor` property, so that row guards against taking an inherited
// key for a known role.
test.each([
  ['nobody signed in', null, null, '未登录', ''],
  ['an operator who is also head office', person(['operator', 'hq']), 'hq', '总部', ''],
  ['a boss', person(['branch_boss']), 'boss', '分公司老板', ''],
  ['customer service', person(['service']), 'operator', '客服', ''],
  ['an administrator', person(['platform_admin']), 'admin', '平台管理员', ''],
  ['an unknown role', person(['constructor']), null, '未分配身份', ''],
  ['somebody viewing as a boss', viewing('branch_boss'), 'boss', '素岩老板', '素岩 · 老板'],
  ['somebody viewing as head office', viewing('hq'), 'hq', '总部', '总部'],
  [
    'somebody viewing as an operator of a nameless company',
    viewing('operator', { company_name: null }),
    'operator',
    '运营',
    'SH03 · 运营',
  ],
])(
  'tdRoleOf, roleNameOf and viewName return role and names for %s',
  (_who, me, role, name, view) => {
    expect([tdRoleOf(me), roleNameOf(me), viewName(me)]).toEqual([role, name, view])
  },
)

// Neither order nor repetition in the account shows: `operator, hq, hq` becomes 总部、运营.
test.each([
  ['a person with two roles', '素岩 · 总部、运营', person(['operator', 'hq', 'hq'])],
  [
    'head office with an unknown second role and no company',
    '总部、其他角色',
    person(['hq', 'x'], { company_name: null }),
  ],
  ['a person without roles', '素岩', person([], { company_name: ' 素岩 ' })],
])('identityText for %s is %s', (_, text, me) => {
  expect(identityText(me)).toBe(text)
})
