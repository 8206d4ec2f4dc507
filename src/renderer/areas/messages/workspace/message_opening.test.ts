/*
 * Checks which links `openMessage` would follow, and that a failure to open one ends in a toast
 * instead of an error for the caller.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { toasts } from '../../../base/toasts'
import { reminder } from '../records/testing'
import { hasMessageLink, openMessage } from './message_opening'

afterEach(() => vi.unstubAllGlobals())

test('only https addresses and paths of the service count as message links', () => {
  const links = ['https://a.cn/1', '/plan/todo/5', '//a.cn', 'http://a.cn', 'HTTPS://a.cn', '']
  expect(links.filter(hasMessageLink)).toEqual(['https://a.cn/1', '/plan/todo/5'])
})

test('a link that is blocked or fails to open shows a toast each time', async () => {
  const results = [Promise.resolve({ kind: 'blocked' }), Promise.reject(new Error('no browser'))]
  vi.stubGlobal('mv', { openLink: () => results.shift() })
  // Both failures give the same text, so the second raises `hits` of the latest toast to 2.
  for (const hits of [1, 2]) {
    await openMessage(reminder(1, { link: '/plan/todo/5' }))
    expect(toasts.value.at(-1)).toMatchObject({ text: '这个链接不能打开', hits })
  }
})
