import { api } from '../../../base/requests/api'
import { feedbackFailText } from '../../../base/requests/status_text'

/** Sends what somebody saw in the field; answers why it was not taken, or null. */
export async function postFeedback(text: string, company: string): Promise<string | null> {
  const params = company === 'group' ? undefined : { company }
  const result = await api.post('/api/home/v4/feedback', { body: text }, params)
  return result.ok ? null : feedbackFailText(result)
}
