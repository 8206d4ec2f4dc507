/*
 * Pins down which links open a client page, the browser or nothing, and how the opener acts on
 * that choice. The table tests call the resolver through `resolve`, with fixed hosts and base
 * address. The last test drives an opener whose person, clock, browser and page are fakes. Its
 * steps share these fakes and their call counts, so their order matters.
 */
import { expect, test, vi } from 'vitest'
import type { Me } from '../../shared/records'
import { resolveLinkAction } from './link_action'
import { createLinkOpener } from './open_link'

const HOSTS = ['oa.lanhe.example', 'fenxi.lanhe.example']
const BASE = 'https://oa.lanhe.example'
const resolve = (raw: unknown) => resolveLinkAction(raw, HOSTS, BASE)

test.each([
  ['/inbox?focus=3', 'inbox'],
  ['/m/inbox/', 'inbox'],
  ['/plan/todo', 'tasks'],
  ['/plan/todo/0', 'tasks'],
  ['/plan/data-verification', 'tasks'],
  ['/plan/todos', 'plan'],
  ['/settings', 'settings'],
])('the link %s opens the page %s', (link, page) => {
  expect(resolve(link)).toEqual({ kind: 'page', page })
})

test.each(['/plan/todo/12', '/plan/todo/12?from=qq', '/plan/todo/12/'])(
  'the link %s opens task 12',
  (link) => {
    expect(resolve(link)).toEqual({ kind: 'page', page: 'tasks', focusId: 12 })
  },
)

// `#` doesn't end a matched path, so `/inbox#top` goes to the browser.
test.each([
  ['/inbox#top', `${BASE}/inbox#top`],
  ['/inboxes', `${BASE}/inboxes`],
  ['/planning', `${BASE}/planning`],
  ['/reports/3?a=1', `${BASE}/reports/3?a=1`],
  ['https://FENXI.lanhe.example:443/todo', 'https://fenxi.lanhe.example/todo'],
])('the link %s opens the browser', (link, url) => {
  expect(resolve(link)).toEqual({ kind: 'browser', url })
})

test.each([
  '//fenxi.lanhe.example/todo',
  '/a\\b',
  '/inbox\n',
  'HTTPS://oa.lanhe.example/',
  'http://oa.lanhe.example/',
  'https://me@oa.lanhe.example/',
  'https://oa.lanhe.example:8443/',
  'https://oa.lanhe.example.org/',
  'javascript:alert(1)',
  'inbox',
])('the link %j is blocked', (link) => {
  expect(resolve(link)).toEqual({ kind: 'blocked', text: link })
})

test('an empty or missing link opens nothing', () => {
  expect(['', null, 12, undefined].map((raw) => resolve(raw).kind)).toEqual(Array(4).fill('none'))
})

// An ID needs 1 to 12 digits and a value above 0, so 13 digits give null.
test.each([
  ['/ai', { conversationId: null }],
  ['/ai?conversation_id=12', { conversationId: 12 }],
  ['/ai?conversation_id=0', { conversationId: null }],
  ['/ai?conversation_id=1234567890123', { conversationId: null }],
  [
    '/ai?company=suyan&demo=1&date=2026-02-30',
    { conversationId: null, aiLink: expect.objectContaining({ company: 'suyan', date: null }) },
  ],
])('the link %s opens the assistant', (link, more) => {
  expect(resolve(link)).toEqual({ kind: 'page', page: 'ai', ...more })
})

test('a link opens its page or the browser, and a double click opens the browser once', async () => {
  let person: Me | null = null
  const openExternal = vi.fn(() => Promise.resolve())
  const openPage = vi.fn()
  let time = 0
  const now = () => time
  const config = { link_allowed_hosts: HOSTS, api_base_url: BASE }
  const open = createLinkOpener({ config, person: () => person, openExternal, openPage, now })
  const site = 'https://fenxi.lanhe.example'

  await open(`${site}/todo`)
  person = { person_no: '7', roles: [], can_view_as: true }
  const url = `${site}/sso/start?next=%2Ftodo&view_role=self&view_company=`
  expect(await open(`${site}/todo`)).toEqual({ kind: 'browser', url })
  await open('/reports')
  expect(openExternal.mock.calls).toEqual([[`${site}/todo`], [url], [`${BASE}/reports`]])

  await open('/inbox')
  expect(openPage.mock.calls).toEqual([[{ kind: 'page', page: 'inbox' }]])
  await open('http://elsewhere.example')
  expect(openExternal).toHaveBeenCalledTimes(3)

  // Pages and blocked links leave the opener's memory alone, so this still counts as a double
  // click on `/reports`.
  await open('/reports')
  expect(openExternal).toHaveBeenCalledTimes(3)
  // Exactly 1000 ms is already outside the double-click window.
  time += 1000
  // Only one call rejects. The second click fails too because it gets the same promise, so the
  // count rises by just one.
  openExternal.mockRejectedValueOnce(new Error('too long'))
  await expect(open('/reports')).rejects.toThrow('too long')
  await expect(open('/reports')).rejects.toThrow('too long')
  expect(openExternal).toHaveBeenCalledTimes(4)
})
