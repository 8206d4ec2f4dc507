import { expect, test } from 'vitest'
import { fenxiEntryUrl, fenxiPathUrl } from './fenxi_addresses'
import type { FenxiView } from './fenxi_addresses'

const ROOT = 'https://fenxi.lanhe.example'

test.each([
  ['desk', '/v4-desk'],
  ['/', '/'],
  ['/go/stock', '/go/stock'],
  ['/v5/business/2', '/v5/business/2'],
  ['/td/overview/1?company=suyan#top', '/td/overview/1?company=suyan#top'],
  ['/td/object/supplier/A%2F1', '/td/object/supplier/A%2F1'],
  [`${ROOT}/todo`, '/todo'],
  ['/go/stock/1', null],
  ['/v5/business/x', null],
  ['/v5/constructor', null],
  ['/v5/desk/../../admin', null],
  ['/td/object/item/1', null],
  ['//evil.example/todo', null],
  ['/\\evil.example/todo', null],
  ['/to do', null],
  ['/todo\n', null],
  ['https://evil.example/todo', null],
  ['https://me:secret@fenxi.lanhe.example/todo', null],
  ['https://fenxi.lanhe.example:444/todo', null],
])('the page %j gets the path %j (null: refused)', (page, path) => {
  expect(fenxiPathUrl(ROOT, page, null)?.href ?? null).toBe(path && ROOT + path)
})

test('the URL contains the chosen company, unless the page names another or the whole group is chosen', () => {
  const companyOf = (page: string, company: string) =>
    fenxiPathUrl(ROOT, page, company)?.searchParams.get('company')
  expect(companyOf('/todo', 'suyan')).toBe('suyan')
  expect(companyOf('/todo?company=motang', 'suyan')).toBe('motang')
  expect(companyOf('/todo', 'group')).toBeNull()
})

test('the URL opens the page through the single sign-on, with the caliber, company and role', () => {
  const view: FenxiView = { root: ROOT, company: null, metric: 'orders_paid', person: null }
  const entry = (page: string, more: Partial<FenxiView> = {}) => {
    const url = fenxiEntryUrl(page, { ...view, ...more })
    return url && Object.fromEntries(new URL(url).searchParams)
  }
  expect(entry('biz')).toEqual({ next: '/v5/business?caliber=paid' })
  expect(entry('/td/overview/1', { metric: 'orders_shipped', company: 'suyan' })).toEqual({
    next: '/td/overview/1?company=suyan&caliber=shipped',
  })
  expect(entry('toString')).toBeNull()
  expect(entry('javascript:alert(1)')).toBeNull()

  const person = { person_no: 'P1', roles: [], can_view_as: true }
  expect(entry('desk', { person })).toMatchObject({ view_role: 'self', view_company: '' })
})
