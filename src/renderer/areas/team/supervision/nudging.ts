import { shallowReactive } from 'vue'
import { validEntries, obj } from '../../../../core/tools/readers'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { textByStatus } from '../../../base/requests/status_text'
import { writeFailureText } from '../../../base/requests/write_failure'
import { samePerson } from '../../../base/same_person'
import type { DubanApi } from '../shared/duban_api'
import { sendInChunks, sumOf } from './in_chunks'

const CHUNK_SIZE = 100
/** Within this time, nudging again skips the tasks that a failed run has already reached. */
const RETRY_MS = 10 * 60_000
const failureText = textByStatus({ 403: '没有权限催办', 404: '接口未开通' }, '数据服务暂时不可用')

export interface NudgingDeps extends Pick<ScreenDeps, 'toast' | 'who' | 'now'> {
  readonly duban: Pick<DubanApi, 'nudge'>
  readonly readOnly: () => boolean
}

/** The question that the user confirms before several tasks are nudged at once. */
export const nudgeQuestion = (count: number) => ({
  title: `催办 ${count} 件？`,
  text: '负责人会收到这些任务的提醒。',
  yes: '催办',
})

/** Formats how many tasks were nudged, and how many the service skipped. */
export function nudgedText(responses: readonly unknown[]): string {
  const skipped = responses.flatMap((response) => validEntries(obj(response)?.skipped, obj)).length
  const message = `已催 ${sumOf(responses, 'nudged')} 件`
  return skipped > 0 ? `${message}，跳过 ${skipped} 件` : message
}

/**
 * Nudges (催办) the owners of tasks. If a run fails halfway and the user tries again, only the
 * remaining tasks are sent.
 */
export function createNudging({ duban, readOnly, toast, who, now }: NudgingDeps) {
  const state = shallowReactive({ busy: false })
  /** The number of runs in progress: users can nudge several rows one right after another. */
  let running = 0
  let broken = { at: 0, reached: new Set<number>() }

  /**
   * Resolves to a message with the result, or to null if the run wasn't started or wasn't
   * completed.
   */
  async function nudge(ids: readonly number[]): Promise<string | null> {
    if (readOnly()) return (toast.error('只读视角，不能催办'), null)
    const all = [...new Set(ids)]
    if (all.length === 0) return (toast.info('现在没有可催办的任务'), null)
    const reached = now() - broken.at < RETRY_MS ? broken.reached : new Set<number>()
    const rest = all.filter((id) => !reached.has(id))
    const isRetry = rest.length > 0 && rest.length < all.length

    running += 1
    state.busy = true
    const sent = await sendInChunks(isRetry ? rest : all, CHUNK_SIZE, duban.nudge, samePerson(who))
    running -= 1
    state.busy = running > 0
    if (sent === null) return null
    if (sent.refusal) {
      broken = { at: now(), reached: new Set([...reached, ...sent.reached]) }
      return (toast.error(writeFailureText(sent.refusal, failureText(sent.refusal))), null)
    }
    if (isRetry) broken = { at: 0, reached: new Set() }
    return nudgedText(sent.responses)
  }

  return Object.freeze({ state, nudge })
}
