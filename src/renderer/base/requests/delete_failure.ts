import type { ApiResult } from '../../../shared/records'
import type { FailureText } from './status_text'
import { writeFailureText } from './write_failure'

/**
 * Why a deletion failed; null if the item is gone. After a 404 or without a response the item may
 * have been deleted, so `isListed` reloads the list to find out. A 404 can also mean that the
 * service doesn't support deleting.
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
