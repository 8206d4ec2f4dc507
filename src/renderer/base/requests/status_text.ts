import { nonBlank } from '../../../core/tools/readers'
import { isLoginExpired } from '../same_person'

/**
 * Texts by status. "5xx" stands for every status from 500 on that has no text of its own, and
 * "unreadable" for an answer that isn't what it should be; without it, that one counts as a 502.
 */
export type StatusTexts = Readonly<Partial<Record<number | '5xx' | 'unreadable', string>>>

export interface Failure {
  readonly status: number
  readonly error?: string | null
  readonly unreadable?: boolean
}

/** Whoever reads it has logged in again by then. */
const LOGIN_WAS_OVER = '刚才登录过期，请再试一次'

/**
 * Words a failed request from one table. `useServiceText` lets the service's own words go
 * before the fallback, where the table has none.
 */
export const textByStatus =
  (texts: StatusTexts, fallback: string, useServiceText = false) =>
  ({ status, error, unreadable }: Failure): string =>
    (status === 401 && isLoginExpired() ? LOGIN_WAS_OVER : undefined) ??
    (unreadable ? texts.unreadable : undefined) ??
    texts[status] ??
    (status >= 500 ? texts['5xx'] : undefined) ??
    (useServiceText ? nonBlank(error) : null) ??
    fallback

export type FailureText = (failure: Failure) => string

/** The same words, with a text of its own for an answer that isn't what it should be. */
export const withMalformedText =
  (failureText: FailureText, text: string): FailureText =>
  (failure) =>
    failure.unreadable ? text : failureText(failure)

/** What most screens say when a load fails. */
export const appFailureText = textByStatus(
  { 403: '没有权限查看', 404: '这项功能还没开通' },
  '数据服务暂时不可用',
)

const SERVICE_DOWN = '数据服务暂时不可用，请稍后重试'

/** What the screens of order upload and data reports say instead. */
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

/** Several reasons as people read them: each one once, where it first stood. */
export const uniqueReasons = (texts: readonly string[]): string[] => [
  ...new Set(texts.map((text) => text.trim()).filter(Boolean)),
]

/**
 * Why parts of a screen can't be told, by their names: each reason once, with what it concerns,
 * unless that is everything.
 */
export function joinFailures(texts: Readonly<Record<string, string>>): string {
  const names = Object.keys(texts)
  const wordsOf = (reason: string) => {
    const concerned = names.filter((name) => texts[name] === reason)
    return concerned.length === names.length ? reason : `${concerned.join('、')}：${reason}`
  }
  return uniqueReasons(Object.values(texts)).map(wordsOf).join('；')
}
