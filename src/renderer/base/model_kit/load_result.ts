import type { ApiResult } from '../../../shared/records'
import { appFailureText } from '../requests/status_text'
import type { FailureText } from '../requests/status_text'

export interface LoadResult<T> {
  /** Null if the load failed. */
  readonly data: T | null
  /** Why the load or a part of it failed; empty if nothing failed. */
  readonly text: string
  readonly status: number
}

/**
 * The result of a successful load. `lacks` is the reason why a part of the data failed to load;
 * leave it out for a list that was only cut at its limit.
 */
export const loaded = <T>(data: T, lacks = ''): LoadResult<T> => ({
  data,
  text: lacks,
  status: 200,
})

export const failed = (text: string, status = 502): LoadResult<never> => ({
  data: null,
  text,
  status,
})

/** The result for a malformed response. */
export const unreadable = (failureText: FailureText) =>
  failed(failureText({ status: 502, unreadable: true }))

/** Turns a response into the result of a load. `read` returns null for malformed data. */
export function readResponse<T>(
  response: ApiResult,
  read: (data: unknown) => T | null,
  failureText: FailureText = appFailureText,
): LoadResult<T> {
  if (!response.ok) return failed(failureText(response), response.status)
  const value = read(response.data)
  return value === null ? unreadable(failureText) : loaded(value)
}
