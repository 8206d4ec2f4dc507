/** For tests only: what a request to the service may come back with. */
import type { ApiResult } from './records'

export const answerOf = (status: number, more: Partial<ApiResult> = {}): ApiResult => ({
  ok: status >= 200 && status < 300,
  status,
  data: null,
  error: null,
  noAudioReason: null,
  ...more,
})

export const answered = (data: unknown = null) => answerOf(200, { data })

export const refused = (status: number, error: string | null = null) => answerOf(status, { error })

/** It may have arrived, and been carried out. */
export const NO_ANSWER = answerOf(0, { error: 'timeout', unanswered: true })
