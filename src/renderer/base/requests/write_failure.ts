import { shallowRef } from 'vue'
import type { ApiResult } from '../../../shared/records'
import type { RunResult } from './request_runner'

export const MAYBE_DONE = '没有收到回应，可能已经办成，请先核对'

/** Rises when something may have been written without a word of it; all lists read again on it. */
export const uncertainWrites = shallowRef(0)

/** By then a slow service is done with it. */
const LATER_MS = 15_000

/**
 * Why something wasn't created, or written at all. A request that got no answer may have been carried
 * out all the same, and a second one would do it twice: then it says so, and has the lists read now
 * and a little later. By then people are at something else, so a toast names what it is `about`.
 */
export function writeFailureText(
  { unanswered }: Pick<ApiResult, 'unanswered'>,
  text: string,
  about = '',
): string {
  if (!unanswered) return text
  const doubt = () => void (uncertainWrites.value += 1)
  doubt()
  setTimeout(doubt, LATER_MS)
  return about ? `「${about}」${MAYBE_DONE}` : MAYBE_DONE
}

/** What a run hasn't done: the requests that were refused, and a sentence on those without an answer. */
export function batchFailures(failed: RunResult<unknown>['failed'], unit: string) {
  const refused = failed.map(({ result }) => result).filter(({ unanswered }) => !unanswered)
  const lost = failed.length - refused.length
  return {
    refused,
    doubt: lost > 0 ? `${lost} ${unit}${writeFailureText({ unanswered: true }, '')}` : '',
  }
}
