import type { ApiResult } from '../../../shared/records'
import type { FailureText } from './status_text'
import { writeFailureText } from './write_failure'

/**
 * Why something wasn't deleted; null once it is gone. What somebody has deleted before can't be found,
 * but a service that can't delete at all answers 404, too: the list, read again, tells which it is.
 */
export async function deleteFailureText(
  answer: ApiResult,
  words: FailureText,
  isListed: () => Promise<boolean>,
): Promise<string | null> {
  if (answer.ok) return null
  const mayBeGone = answer.status === 404 || answer.unanswered === true
  return mayBeGone && !(await isListed()) ? null : writeFailureText(answer, words(answer))
}
