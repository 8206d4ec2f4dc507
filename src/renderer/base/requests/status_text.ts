import { nonBlank } from '../../../core/tools/readers'
import { isLoginExpired } from '../same_person'

/**
 * Messages by HTTP status. "5xx" covers every status from 500 up without a message of its own.
 * "unreadable" is for a malformed response, which otherwise gets the message for its status (502).
 */
export type StatusTexts = Readonly<Partial<Record<number | '5xx' | 'unreadable', string>>>

export interface Failure {
  readonly status: number
  readonly error?: string | null
  readonly unreadable?: boolean
}

/** The login page covers this message, so people read it only after logging in again. */
const LOGIN_EXPIRED = '刚才登录过期，请再试一次'

/**
 * Makes a function that turns a failed request into a message from `texts`. With `useServiceText`,
 * the service's own message is used before the fallback.
 */
export const textByStatus =
  (texts: StatusTexts, fallback: string, useServiceText = false) =>
  ({ status, error, unreadable }: Failure): string =>
    (status === 401 && isLoginExpired() ? LOGIN_EXPIRED : undefined) ??
    (unreadable ? texts.unreadable : undefined) ??
    texts[status] ??
    (status >= 500 ? texts['5xx'] : undefined) ??
    (useServiceText ? nonBlank(error) : null) ??
    fallback

export type FailureText = (failure: Failure) => string

/**
 * Shortens a message that is shown behind a text such as "2 件没办成：", which already says that the
 * request has failed.
 */
export const asReason = (text: string) => text.replace(/^没办成，/, '')

/** Adds a separate message for malformed responses. */
export const withMalformedText =
  (failureText: FailureText, text: string): FailureText =>
  (failure) =>
    failure.unreadable ? text : failureText(failure)

/** The messages that most screens show when a load fails. */
export const appFailureText = textByStatus(
  { 403: '没有权限查看', 404: '这项功能还没开通' },
  '数据服务暂时不可用',
)

const SERVICE_DOWN = '数据服务暂时不可用，请稍后重试'

/** Like `appFailureText`, for the screens of `areas/report`. */
export const reportFailureText = textByStatus(
  {
    0: SERVICE_DOWN,
    401: '没有权限查看',
    403: '没有权限查看',
    404: '这项功能还没开通',
    '5xx': SERVICE_DOWN,
  },
  '暂时没有取到数据，请稍后重试',
)

/** Trims the reasons and removes duplicates, keeping their order. */
export const uniqueReasons = (texts: readonly string[]): string[] => [
  ...new Set(texts.map((text) => text.trim()).filter(Boolean)),
]

/**
 * Joins the reasons why parts of a screen failed to load. `texts` maps the name of a part to its
 * reason. Parts with the same reason are listed together; if all parts share one reason, their
 * names are left out.
 */
export function joinFailures(texts: Readonly<Record<string, string>>): string {
  const names = Object.keys(texts)
  const textOf = (reason: string) => {
    const parts = names.filter((name) => texts[name] === reason)
    return parts.length === names.length ? reason : `${parts.join('、')}：${reason}`
  }
  return uniqueReasons(Object.values(texts)).map(textOf).join('；')
}
