import { expect, test } from 'vitest'
import { failureOf } from './manage_texts'

test.each([
  [{ status: 403, error: '不行' }, '没有权限查看'],
  [{ status: 503, error: '不行' }, '数据服务报错，请稍后刷新'],
  [{ status: 409, error: '已经处理过了' }, '已经处理过了'],
  [{ status: 409 }, '清单没有取到，请稍后重试'],
  [{ status: 502, unreadable: true }, '清单没有取到，请稍后重试'],
])('the failure %j is shown as %s', (failure, text) => {
  expect(failureOf('清单')(failure)).toBe(text)
})
