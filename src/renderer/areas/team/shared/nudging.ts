/*
 * Sends reminders for a list of task ids in pieces and reports the outcome as a toast or a count.
 * The ids reached before a refusal are kept between calls, so a repeated call goes on with the
 * rest.
 */
import { shallowReactive } from 'vue'
import type { ScreenMeans } from '../../../base/models/screen_means'
import { textByStatus } from '../../../base/requests/status_text'
import { samePerson } from '../../../base/same_person'
import type { DubanApi } from './duban_api'
import { sendInPieces, sumOf } from './in_pieces'

const AT_ONCE = 100
const failureText = textByStatus({ 403: '没有权限催办', 404: '接口未开通' }, '数据服务暂时不可用')

export interface NudgingDeps extends Pick<ScreenMeans, 'toast' | 'who'> {
  readonly duban: Pick<DubanApi, 'nudge'>
  readonly readOnly: () => boolean
}

/** Reminds those who are responsible. Whom a broken-off run has reached isn't reminded again. */
export function createNudging({ duban, readOnly, toast, who }: NudgingDeps) {
  const state = shallowReactive({ busy: false })
  // Belongs to one `createNudging` instance and lasts until a run ends without a refusal.
  let reached = new Set<number>()

  /** How many were reminded; null when that failed or nobody was to be. */
  async function nudge(ids: readonly number[]): Promise<number | null> {
    if (state.busy) return null
    if (readOnly()) return (toast.error('只读视角，不能催办'), null)
    // Duplicates are sent once. If 100 of 250 ids were already reached, the same call sends the
    // other 150.
    const wanted = [...new Set(ids)].filter((id) => !reached.has(id))
    if (wanted.length === 0) return (toast.info('现在没有可催办的任务'), null)
    // Created before the first await, so that the comparison starts from the person who began the
    // run.
    const isSame = samePerson(who)
    state.busy = true
    const sent = await sendInPieces(wanted, AT_ONCE, duban.nudge, isSame)
    state.busy = false
    if (sent === null) return null
    // Has to come before the refusal check, which returns early; otherwise a retry would remind
    // the same people again.
    for (const id of sent.reached) reached.add(id)
    if (sent.refusal) return (toast.error(failureText(sent.refusal)), null)
    // The run is complete, so the next call may remind everybody again.
    reached = new Set()
    return sumOf(sent.answers, 'nudged')
  }

  return Object.freeze({ state, nudge })
}
export type Nudging = ReturnType<typeof createNudging>
