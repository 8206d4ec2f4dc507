import { expect, test } from 'vitest'
import { cleanText, fenxiViewUrl, isAiDeepLinkParams, parseAiDeepLinkParams } from './links'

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
])('a link into the assistant with %s', (query, found) => {
  const params = parseAiDeepLinkParams(`/ai?${query}`)
  expect(params).toEqual({ ...NOTHING, ...found })
  expect(isAiDeepLinkParams(params)).toBe(true)
})

test('a link without a query opens the assistant with nothing', () => {
  expect(parseAiDeepLinkParams('/ai')).toBeNull()
})

test.each([null, [], {}, { ...NOTHING, date: 3 }, { ...NOTHING, objectType: 'ship' }])(
  'parameters from outside that are not whole are refused: %j',
  (value) => {
    expect(isAiDeepLinkParams(value)).toBe(false)
  },
)

test('a cut text keeps its first characters, a blank one is none', () => {
  expect(cleanText('x'.repeat(300), 200)).toBe('x'.repeat(200))
  expect(cleanText(' \t ', 200)).toBeNull()
})

const SITE = 'https://fenxi.lanhe.example'
const started = (query: string) => `${SITE}/sso/start?${query}`

test.each([
  [
    'who can view as others sees the own view',
    { can_view_as: true },
    '/td/overview/1?company=suyan#x',
    'next=%2Ftd%2Foverview%2F1%3Fcompany%3Dsuyan%23x&view_role=self&view_company=',
  ],
  [
    'who views a company sees that one',
    { viewing_as: true, view_role: 'operator', view_company_id: 'SH02' },
    '/v5/desk',
    'next=%2Fv5%2Fdesk&view_role=operator&view_company=SH02',
  ],
  [
    'head office has no company',
    { viewing_as: true, view_role: 'hq', view_company_id: 'HQ' },
    '/v5/desk',
    'next=%2Fv5%2Fdesk&view_role=hq&view_company=',
  ],
  [
    'the sign-on page keeps only where it leads',
    { can_view_as: true },
    '/sso/start?next=%2Ftodo&view_role=hq&more=1',
    'next=%2Ftodo&view_role=self&view_company=',
  ],
  ['nowhere to lead', { can_view_as: true }, '/sso/start', 'view_role=self&view_company='],
])('the analysis site: %s', (_, person, path, query) => {
  const opened = fenxiViewUrl(SITE + path, person)
  expect(opened).toBe(started(query))
  expect(fenxiViewUrl(opened, person)).toBe(opened)
})

test('without other views the analysis site opens as linked', () => {
  expect(fenxiViewUrl(`${SITE}/todo?a=1`, null)).toBe(`${SITE}/todo?a=1`)
  expect(fenxiViewUrl(`${SITE}/todo?a=1`, { can_view_as: false })).toBe(`${SITE}/todo?a=1`)
})
