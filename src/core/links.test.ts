/*
 * Checks how the query of an assistant link becomes typed parameters, and how an address of the
 * analysis site is rewritten for people who can view the client as others. Parsed parameters must
 * also satisfy the guard `isAiDeepLinkParams`, and a built URL must survive a second pass through
 * the builder.
 */
import { expect, test } from 'vitest'
import { cleanText, fenxiViewUrl, isAiDeepLinkParams, parseAiDeepLinkParams } from './links'

/**
 * What absent or invalid parameters turn into, so that a case lists only its differences. Flags
 * fall back to false, not null.
 */
const NOTHING = {
  company: null,
  object: null,
  date: null,
  objectType: null,
  objectKey: null,
  evidenceId: null,
  demo: false,
  history: false,
  draft: false,
}

// Only `1` sets a flag, so `demo=true` leaves it false. 2026-02-30 has the right form but is no
// real day. Of a repeated parameter the first one counts, and its line break is removed, not
// replaced: the space in the result comes from the `+`. An invalid parameter doesn't spoil the
// others.
test.each([
  ['company=chengxi&demo=1', { company: 'chengxi', demo: true }],
  ['demo=true&history=0&draft=1', { draft: true }],
  ['date=2026-02-28', { date: '2026-02-28' }],
  ['date=2026-02-30', {}],
  ['date=2026-2-3', {}],
  ['object=%E5%87%89%E5%B8%AD+%0Ax&object=later', { object: '凉席 x' }],
  ['object_type=shop&object_key=A%2F1', { objectType: 'shop', objectKey: 'A/1' }],
  ['object_type=constructor&evidence_id=%20%09', {}],
  [`company=${'c'.repeat(40)}`, { company: 'c'.repeat(32) }],
])('parsing an assistant link with %s keeps the valid parameters', (query, expected) => {
  const params = parseAiDeepLinkParams(`/ai?${query}`)
  expect(params).toEqual({ ...NOTHING, ...expected })
  expect(isAiDeepLinkParams(params)).toBe(true)
})

test('an assistant link without a query has no parameters', () => {
  // Null means that there is no query at all; a query without valid parameters still gives an
  // object, as in the cases above.
  expect(parseAiDeepLinkParams('/ai')).toBeNull()
})

// The empty object fails because a missing value is undefined, which is neither null nor a
// boolean.
test.each([
  ['null', null],
  ['an array', []],
  ['an empty object', {}],
  ['a numeric date', { ...NOTHING, date: 3 }],
  ['an unknown object type', { ...NOTHING, objectType: 'ship' }],
])('malformed parameters of an assistant link are refused: %s', (_, value) => {
  expect(isAiDeepLinkParams(value)).toBe(false)
})

test('cleanText cuts off the end of a long text and returns null for a blank one', () => {
  expect(cleanText('x'.repeat(300), 200)).toBe('x'.repeat(200))
  expect(cleanText(' \t ', 200)).toBeNull()
})

const SITE = 'https://fenxi.lanhe.example'
const signOnUrl = (query: string) => `${SITE}/sso/start?${query}`

// `view_company` is written even when empty. In the first case the `#` is encoded as `%23`, so the
// fragment travels inside `next` and doesn't become the fragment of the sign-on URL.
test.each([
  [
    'passes view_role=self for a person who views the client as themselves',
    { can_view_as: true },
    '/td/overview/1?company=suyan#x',
    'next=%2Ftd%2Foverview%2F1%3Fcompany%3Dsuyan%23x&view_role=self&view_company=',
  ],
  [
    'passes the role and company that the person views the client as',
    { viewing_as: true, view_role: 'operator', view_company_id: 'SH02' },
    '/v5/desk',
    'next=%2Fv5%2Fdesk&view_role=operator&view_company=SH02',
  ],
  [
    'passes no company for a person who views the client as head office',
    { viewing_as: true, view_role: 'hq', view_company_id: 'HQ' },
    '/v5/desk',
    'next=%2Fv5%2Fdesk&view_role=hq&view_company=',
  ],
  [
    'keeps only the next address of a sign-on link',
    { can_view_as: true },
    '/sso/start?next=%2Ftodo&view_role=hq&more=1',
    'next=%2Ftodo&view_role=self&view_company=',
  ],
  [
    'adds no next address to a sign-on link without one',
    { can_view_as: true },
    '/sso/start',
    'view_role=self&view_company=',
  ],
])('the URL of the analysis site %s', (_, person, path, query) => {
  const opened = fenxiViewUrl(SITE + path, person)
  expect(opened).toBe(signOnUrl(query))
  // The opened URL is itself a sign-on link, so its `next` must be taken over, not wrapped in
  // another one.
  expect(fenxiViewUrl(opened, person)).toBe(opened)
})

test('the URL of the analysis site is unchanged for people who cannot view as others', () => {
  expect(fenxiViewUrl(`${SITE}/todo?a=1`, null)).toBe(`${SITE}/todo?a=1`)
  expect(fenxiViewUrl(`${SITE}/todo?a=1`, { can_view_as: false })).toBe(`${SITE}/todo?a=1`)
})
