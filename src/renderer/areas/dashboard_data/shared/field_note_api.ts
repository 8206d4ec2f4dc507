/** Sends a field note (现场反馈): an observation from daily business. */
import { nonBlank } from '../../../../core/tools/readers'
import { api } from '../../../base/requests/api'
import { textByStatus } from '../../../base/requests/status_text'
import type { Failure } from '../../../base/requests/status_text'
import { writeFailureText } from '../../../base/requests/write_failure'

/** The longest field note, in characters. */
export const FIELD_NOTE_MAX = 500

const refusal = textByStatus(
  {
    0: '网络连接不上，请检查网络后再提交',
    401: '登录已过期，请重新登录后再提交',
    403: '没有权限给这家公司写现场反馈',
    404: '现场信息反馈还没开通',
    422: `写一句 1～${FIELD_NOTE_MAX} 字的现场情况再提交`,
    503: '分析系统登录过期或还没接通，稍后重试',
  },
  '暂时写不进去，稍后重试',
)

/** The message for a refused field note. Only a 400 shows the service's own text. */
export const fieldNoteFailure = (failure: Failure): string =>
  (failure.status === 400 && nonBlank(failure.error)?.trim()) || refusal(failure)

/** Sends a note. Returns an error message, or null after a success. */
export async function postFieldNote(text: string, company: string): Promise<string | null> {
  const params = company && company !== 'group' ? { company } : undefined
  const result = await api.post('/api/home/v4/feedback', { body: text }, params)
  return result.ok ? null : writeFailureText(result, fieldNoteFailure(result))
}
