import type { ApiResult } from '../../../shared/records'
import type { FailureText } from './status_text'
import { writeFailureText } from './write_failure'

/**
 * Why something wasn't deleted; null once it is gone. What somebody has deleted before can't be found,
 * but a service that can't delete at all answers 404, too: the list, read again, tells which it is.
 */
export async function deleteFailureText(
  response: ApiResult,
  failureText: FailureText,
  isListed: () => Promise<boolean>,
): Promise<string | null> {
  if (response.ok) return null
  const mayBeGone = response.status === 404 || response.unanswered === true
  return mayBeGone && !(await isListed()) ? null : writeFailureText(response, failureText(response))
}
