/*
 * Checks how failures become messages: the order in which `textByStatus` tries its sources, the
 * override for an expired login, and the helpers that shorten and merge reasons.
 */
import { expect, test } from 'vitest'
import { personOf } from '../model_kit/testing'
import { store } from '../store'
import { asReason, reportFailureText, textByStatus, uniqueReasons } from './status_text'

test('textByStatus takes a message from its table, then from the service if allowed, then the fallback', () => {
  const texts = { 403: '没有权限', '5xx': '服务报错', 503: '还没接通' }
  const withoutServiceText = textByStatus(texts, '没有取到')
  const withServiceText = textByStatus(texts, '没有取到', true)
  const failures = [403, 502, 503, 409].map((status) => ({ status, error: '已经办过了' }))
  // 503 has its own entry, which wins over '5xx'; 502 has none and falls back to '5xx'. 409
  // matches neither, so it alone shows whether the service's text is allowed.
  expect(failures.map(withoutServiceText)).toEqual(['没有权限', '服务报错', '还没接通', '没有取到'])
  expect(failures.map(withServiceText)).toEqual(['没有权限', '服务报错', '还没接通', '已经办过了'])
  // A blank message from the service counts as none.
  expect(withServiceText({ status: 409, error: '  ' })).toBe('没有取到')
})

test('asReason drops the words that repeat the text before the reason', () => {
  const texts = ['没办成，请稍后再试；还不行请找管理员', '先填客户联系记录']
  // Only the exact opening words are removed, so the second text stays as it is.
  expect(texts.map(asReason)).toEqual(['请稍后再试；还不行请找管理员', '先填客户联系记录'])
})

test('while the login is expired, the message for a 401 asks to retry, not to log in', () => {
  const failureText = textByStatus({ 401: '请重新登录' }, '没有取到')
  expect(failureText({ status: 401 })).toBe('请重新登录')
  store.auth = { loggedIn: false, me: personOf('boss'), loginBusy: false, expired: true }
  // The expired login overrides even the table's own entry for 401, but leaves other statuses
  // alone.
  expect([401, 500].map((status) => failureText({ status }))).toEqual([
    '刚才登录过期，请再试一次',
    '没有取到',
  ])
  // The store is shared by the tests in this file, so the expired login must not outlast this one.
  store.auth = { loggedIn: false, me: null, loginBusy: false }
})

test('reportFailureText reports status 0 and 502 as an outage, and 409 as missing data', () => {
  expect([0, 502, 409].map((status) => reportFailureText({ status }))).toEqual([
    '数据服务暂时不可用，请稍后重试',
    '数据服务暂时不可用，请稍后重试',
    '暂时没有取到数据，请稍后重试',
  ])
})

test('uniqueReasons trims the reasons and removes blank ones and duplicates', () => {
  // Trimming comes before the comparison, so the two spellings of the first reason merge.
  expect(uniqueReasons([' 没有权限', '', '没取到', '没有权限 ', ' '])).toEqual([
    '没有权限',
    '没取到',
  ])
})
