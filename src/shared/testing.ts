/** For tests only: responses to requests to the service. */
import type { ApiResult } from './records'

export const responseOf = (status: number, more: Partial<ApiResult> = {}): ApiResult => ({
  ok: status >= 200 && status < 300,
  status,
  data: null,
  error: null,
  noAudioReason: null,
  ...more,
})

export const okResponse = (data: unknown = null) => responseOf(200, { data })

export const errorResponse = (status: number, error: string | null = null) =>
  responseOf(status, { error })

/** A timeout, after which the request may have been carried out. */
export const NO_RESPONSE = responseOf(0, { error: 'timeout', unanswered: true })
