/** What one person has in hand, and what they have finished this week. */
import { shallowReactive } from 'vue'
import { kept, obj } from '../../../../core/tools/readers'
import { createLoad } from '../../../base/models/load'
import { readAnswer } from '../../../base/models/loaded'
import type { ScreenMeans } from '../../../base/models/screen_means'
import { samePerson } from '../../../base/same_person'
import type { DubanApi } from '../shared/duban_api'
import { boardItemOf } from '../supervision/board'
import type { BoardItem } from '../supervision/board'
import { nudgedText } from '../supervision/nudging'
import type { TeamScope } from '../supervision/team_scope'
import { whyFailed } from '../supervision/team_words'

export interface PersonWork {
  readonly items: readonly BoardItem[]
  readonly closed: readonly BoardItem[]
}

function personWorkOf(data: unknown): PersonWork | null {
  const answer = obj(data)
  return (
    answer && { items: kept(answer.items, boardItemOf), closed: kept(answer.closed, boardItemOf) }
  )
}

/** Those that the service allows to be reminded of. */
export const nudgeable = (items: readonly BoardItem[]): number[] =>
  items.filter(({ can }) => can.nudge).map(({ id }) => id)

const loadFailure = whyFailed('这个人的任务没有取到')
const nudgeFailure = whyFailed('催办没成功')

export interface PersonWorkDeps extends Pick<ScreenMeans, 'toast' | 'who'> {
  readonly duban: Pick<DubanApi, 'person' | 'nudge'>
  readonly scope: Pick<TeamScope, 'company' | 'source' | 'readOnly'>
  readonly changed: () => void
}

export function createPersonWork(id: number, deps: PersonWorkDeps) {
  const { duban, scope, changed, toast, who } = deps
  const work = createLoad({
    scope: () => ({ company: scope.company, source: scope.source }),
    ask: async ({ company, source }) =>
      readAnswer(await duban.person(id, company, source), personWorkOf, loadFailure),
  })
  const state = shallowReactive({ busy: false })

  async function nudge() {
    const ids = nudgeable(work.state.data?.items ?? [])
    if (state.busy) return
    if (scope.readOnly) return toast.error('只读视角，不能催办')
    if (ids.length === 0) return toast.info('这个人现在没有可催办的任务')
    const isSame = samePerson(who)
    state.busy = true
    const answer = await duban.nudge(ids)
    state.busy = false
    if (!isSame()) return
    if (!answer.ok) return toast.error(nudgeFailure(answer))
    toast.success(`后台${nudgedText([answer.data])}`)
    changed()
  }

  return Object.freeze({ work, state, nudge })
}
