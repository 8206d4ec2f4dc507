/*
 * Checks when `failureOf` uses a fixed text for the status, and when it falls back to the
 * service's message or names the subject.
 */
import { expect, test } from 'vitest'
import { failureOf } from './manage_texts'

// The 502 row shows that `unreadable` takes precedence over the fixed text for 5xx.
test.each([
  [
    "a 403 response doesn't show the service's message",
    { status: 403, error: '不行' },
    '没有权限查看',
  ],
  [
    "a 503 response doesn't show the service's message",
    { status: 503, error: '不行' },
    '数据服务报错，请稍后刷新',
  ],
  [
    "a 409 response shows the service's message",
    { status: 409, error: '已经处理过了' },
    '已经处理过了',
  ],
  [
    'a 409 response without a message names what failed to load',
    { status: 409 },
    '清单没有取到，请稍后重试',
  ],
  [
    'a malformed response names what failed to load',
    { status: 502, unreadable: true },
    '清单没有取到，请稍后重试',
  ],
])('%s', (_, failure, text) => {
  expect(failureOf('清单')(failure)).toBe(text)
})
