import { shallowRef } from 'vue'
import type { ApiResult } from '../../../shared/records'
import type { RunResult } from './request_runner'

export const MAYBE_DONE = '没有收到回应，可能已经办成，请先核对'

/**
 * Incremented to reload all lists after a write that got no response and may have been carried
 * out.
 */
export const uncertainWrites = shallowRef(0)

/** Delay before the lists reload again: a slow service may still be busy with the write. */
const SECOND_RELOAD_MS = 15_000

/**
 * The message for a failed write. A write without a response may have been carried out, and a retry
 * would repeat it: the message then says so, and all lists reload now and 15 seconds later. Pass
 * the item's name as `about` for a toast, as the person may be on another screen by then.
 */
export function writeFailureText(
  { unanswered }: Pick<ApiResult, 'unanswered'>,
  text: string,
  about = '',
): string {
  if (!unanswered) return text
  const reloadLists = () => void (uncertainWrites.value += 1)
  reloadLists()
  setTimeout(reloadLists, SECOND_RELOAD_MS)
  return about ? `「${about}」${MAYBE_DONE}` : MAYBE_DONE
}

/**
 * Sums up the failures of a batch. `refused` has the responses of refused requests.
 * `unansweredText` reports how many requests got no response; empty if all did.
 */
export function batchFailures(failed: RunResult<unknown>['failed'], unit: string) {
  const refused = failed.map(({ result }) => result).filter(({ unanswered }) => !unanswered)
  const unansweredCount = failed.length - refused.length
  return {
    refused,
    unansweredText:
      unansweredCount > 0
        ? `${unansweredCount} ${unit}${writeFailureText({ unanswered: true }, '')}`
        : '',
  }
}
