/** One person's open tasks, and those closed this week. */
import { validEntries, obj } from '../../../../core/tools/readers'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { samePerson } from '../../../base/same_person'
import type { Question } from '../../../kit/dialogs/confirm'
import type { DubanApi } from '../shared/duban_api'
import { boardItemOf } from '../supervision/board'
import type { BoardItem } from '../supervision/board'
import { nudgedText, nudgeQuestion } from '../supervision/nudging'
import type { TeamScope } from '../supervision/team_scope'
import { whyFailed } from '../supervision/team_texts'

export interface PersonWork {
  readonly items: readonly BoardItem[]
  readonly closed: readonly BoardItem[]
}

/**
 * Returns null if the response isn't an object, so that the load can report a failure instead of
 * showing an empty list.
 */
function personWorkOf(data: unknown): PersonWork | null {
  const response = obj(data)
  return (
    response && {
      items: validEntries(response.items, boardItemOf),
      closed: validEntries(response.closed, boardItemOf),
    }
  )
}

/** The ids of the tasks that the service allows the user to nudge. */
export const nudgeable = (items: readonly BoardItem[]): number[] =>
  items.filter(({ can }) => can.nudge).map(({ id }) => id)

const loadFailure = whyFailed('这个人的任务没有取到')
const nudgeFailure = whyFailed('催办没成功')

export interface PersonWorkDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly duban: Pick<DubanApi, 'person' | 'nudge'>
  readonly scope: Pick<TeamScope, 'company' | 'source' | 'readOnly'>
  /**
   * Asks the question; its `run` does the work and resolves to an error text, or to null.
   */
  readonly confirm: (question: Question) => Promise<boolean>
  readonly changed: () => void
}

export function createPersonWork(id: number, deps: PersonWorkDeps) {
  const { duban, scope, confirm, changed, toast, who } = deps
  const work = createLoad({
    // Read through a function, as the company and source can change while the drawer exists. `ask`
    // uses the values it is handed, so a request matches the scope it was started for.
    scope: () => ({ company: scope.company, source: scope.source }),
    ask: async ({ company, source }) =>
      readResponse(await duban.person(id, company, source), personWorkOf, loadFailure),
  })

  /** Nudges (催办) the owner of these tasks. Returns why the request failed, or null. */
  async function send(ids: readonly number[]): Promise<string | null> {
    const isSame = samePerson(who)
    const response = await duban.nudge(ids)
    // If another person has signed in meanwhile, this ends like a success for the dialog, but
    // without a message or a reload.
    if (!isSame()) return null
    if (!response.ok) return writeFailureText(response, nudgeFailure(response))
    // `nudgedText` takes a list of response data, so the single response is wrapped in an array.
    toast.success(`后台${nudgedText([response.data])}`)
    changed()
    return null
  }

  // Before the first load the data are null, which counts as no tasks and leads to the info
  // message.
  async function nudge() {
    const ids = nudgeable(work.state.data?.items ?? [])
    // Checked before the empty list, so that a read-only user learns the real reason.
    if (scope.readOnly) return toast.error('只读视角，不能催办')
    if (ids.length === 0) return toast.info('这个人现在没有可催办的任务')
    // The ids are fixed when the question opens. The number in the question therefore matches what
    // is sent, even if the list reloads in between. A failure text from `send` goes back to the
    // dialog through `run`.
    await confirm({ ...nudgeQuestion(ids.length), run: () => send(ids) })
  }

  return Object.freeze({ work, nudge })
}
