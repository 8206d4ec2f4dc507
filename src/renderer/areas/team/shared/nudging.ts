import { shallowReactive } from 'vue'
import { num, obj } from '../../../../core/tools/readers'
import type { ScreenMeans } from '../../../base/models/screen_means'
import { textByStatus } from '../../../base/requests/status_text'
import { samePerson } from '../../../base/same_person'
import type { DubanApi } from './duban_api'

const AT_ONCE = 100
const failureText = textByStatus({ 403: '没有权限催办', 404: '接口未开通' }, '数据服务暂时不可用')

export interface NudgingDeps extends Pick<ScreenMeans, 'toast' | 'who'> {
  readonly duban: Pick<DubanApi, 'nudge'>
  readonly readOnly: () => boolean
}

/** Reminds those who are responsible. Whom a broken-off run has reached isn't reminded again. */
export function createNudging({ duban, readOnly, toast, who }: NudgingDeps) {
  const state = shallowReactive({ busy: false })
  let reached = new Set<number>()

  /** How many were reminded; null when that failed or nobody was to be. */
  async function nudge(ids: readonly number[]): Promise<number | null> {
    if (state.busy) return null
    if (readOnly()) return (toast.error('只读视角，不能催办'), null)
    const wanted = [...new Set(ids)].filter((id) => !reached.has(id))
    if (wanted.length === 0) return (toast.info('现在没有可催办的任务'), null)
    const isSame = samePerson(who)
    state.busy = true
    let count = 0
    try {
      for (let at = 0; at < wanted.length; at += AT_ONCE) {
        const part = wanted.slice(at, at + AT_ONCE)
        const answer = await duban.nudge(part)
        if (!isSame()) return null
        if (!answer.ok) return (toast.error(failureText(answer)), null)
        for (const id of part) reached.add(id)
        count += num(obj(answer.data)?.nudged) ?? 0
      }
      reached = new Set()
      return count
    } finally {
      state.busy = false
    }
  }

  return Object.freeze({ state, nudge })
}
export type Nudging = ReturnType<typeof createNudging>
