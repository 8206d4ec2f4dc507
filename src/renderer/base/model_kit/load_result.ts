import type { ApiResult } from '../../../shared/records'
import { appFailureText } from '../requests/status_text'
import type { FailureText } from '../requests/status_text'

/** What a load has brought. */
export interface LoadResult<T> {
  /** Null for a failure. */
  readonly data: T | null
  /** Why there are no data, or what they lack; empty when they are whole. */
  readonly text: string
  readonly status: number
}

/** `lacks` tells what failed on the way. A list that was cut at its limit lacks nothing. */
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

/** An answer that came, but isn't what it should be. */
export const unreadable = (failureText: FailureText) =>
  failed(failureText({ status: 502, unreadable: true }))

/** Reads one answer; `read` gives null for what it can't read. */
export function readResponse<T>(
  response: ApiResult,
  read: (data: unknown) => T | null,
  failureText: FailureText = appFailureText,
): LoadResult<T> {
  if (!response.ok) return failed(failureText(response), response.status)
  const value = read(response.data)
  return value === null ? unreadable(failureText) : loaded(value)
}
