/** Texts of the management screens for missing data and failed requests. */
import { formatTime } from '../../../../core/tools/days'
import { textByStatus } from '../../../base/requests/status_text'
import type { FailureText } from '../../../base/requests/status_text'

/** For features that the service doesn't offer yet. */
export const NOT_OPEN = '这项功能还没开通'
export const MALFORMED = '数据服务暂时不可用，收到的数据不完整，请稍后刷新'
export const NOT_GIVEN = '暂未提供'

/** Messages by HTTP status. The service's own message is never shown. */
export const failureText = textByStatus(
  {
    0: '网络连接失败，请检查网络后重试',
    401: '登录已失效，请重新登录',
    403: '没有权限查看',
    404: NOT_OPEN,
    unreadable: MALFORMED,
    '5xx': '数据服务报错，请稍后刷新',
  },
  '请求失败，请稍后刷新',
)

/**
 * Like `failureText`, but shows the service's own message for statuses without a text above, such
 * as 409. If there is no such message, or the response is malformed, the text names the `subject`
 * that failed to load.
 */
export const failureOf = (subject: string): FailureText => {
  const explained = textByStatus({}, `${subject}没有取到，请稍后重试`, true)
  return (failure) => {
    const { status, unreadable } = failure
    const isKnown = !unreadable && ([0, 401, 403, 404].includes(status) || status >= 500)
    return isKnown ? failureText(failure) : explained(failure)
  }
}

const SECONDS = /^\d{4}-(\d\d-\d\d \d\d:\d\d):\d\d$/
/** For example 11-02 08:30. */
export function shortTime(value: string | null): string {
  const time = formatTime(value)
  return SECONDS.exec(time)?.[1] ?? time
}
