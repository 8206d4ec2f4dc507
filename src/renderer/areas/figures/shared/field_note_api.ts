import { api } from '../../../base/requests/api'
import { notCreated } from '../../../base/requests/not_created'
import { feedbackFailText } from '../../../base/requests/status_text'

/** Sends what somebody saw in the field, about a company by the service's id; answers why it was not taken, or null. */
export async function postFeedback(text: string, company: string): Promise<string | null> {
  const params = company && company !== 'group' ? { company } : undefined
  const result = await api.post('/api/home/v4/feedback', { body: text }, params)
  return result.ok ? null : notCreated(result, feedbackFailText(result))
}
