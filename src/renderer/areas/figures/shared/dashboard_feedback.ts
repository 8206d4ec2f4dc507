import { fenxiViewOf } from '../../../../core/companies'
import { api } from '../../../base/requests/api'
import { notCreated } from '../../../base/requests/not_created'
import { feedbackFailText } from '../../../base/requests/status_text'

/** Sends what somebody saw in the field; answers why it was not taken, or null. */
export async function postFeedback(text: string, company: string): Promise<string | null> {
  const code = fenxiViewOf(company)
  const params = code === 'group' ? undefined : { company: code }
  const result = await api.post('/api/home/v4/feedback', { body: text }, params)
  return result.ok ? null : notCreated(result, feedbackFailText(result))
}
