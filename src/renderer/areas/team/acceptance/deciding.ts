/**
 * Accepts or rejects one task, or accepts the ticked tasks that passed the automatic check. Ticked
 * tasks that a filter hides are left out.
 */
import { computed, shallowReactive } from 'vue'
import type { ComputedRef } from 'vue'
import type { Load } from '../../../base/model_kit/load'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { samePerson } from '../../../base/same_person'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal } from '../../../kit/dialogs/form'
import type { RowTicks } from '../../../kit/table/row_ticks'
import type { RowKey } from '../../../kit/table/table_ticks'
import type { TodoApi } from '../../tasks/shared/todo_api'
import type { DubanApi } from '../shared/duban_api'
import type { CheckRow } from '../supervision/acceptance_row'
import { isDropRequest } from '../supervision/board'
import type { DubanBoard } from '../supervision/board'
import { sendInChunks, sumOf } from '../supervision/in_chunks'
import type { TeamScope } from '../supervision/team_scope'
import { isOutdated, refusalText } from '../supervision/team_texts'
import { boardWithout, pageWithout } from './waiting'
import type { WaitingPage } from './waiting'

/**
 * The tile text of `checkedNote` names the same 100, so the two have to change together.
 */
const CHUNK_SIZE = 100
export const REASON_MAX = 200

const acceptFailure = refusalText({ 403: '没有权限验收' })
/**
 * Here a 404 is explained as the automatic check not being enabled, the same reason that
 * `batchNote` gives.
 */
const batchFailure = refusalText({ 403: '没有权限批量通过', 404: '程序核对功能还没开通' })
const rejectFailure = refusalText({ 403: '没有权限退回' })
const READ_ONLY = '只读视角，不能验收'

interface Reason {
  reason: string
}

export interface DecidingDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly duban: Pick<DubanApi, 'acceptBatch'>
  readonly todos: Pick<TodoApi, 'accept' | 'reject'>
  readonly scope: Pick<TeamScope, 'readOnly'>
  /**
   * Only `change` is needed of the two loads, to take rows out; the rows to decide on come in
   * through `chosen` or as arguments.
   */
  readonly board: Pick<Load<DubanBoard>, 'change'>
  readonly list: Pick<Load<WaitingPage>, 'change'>
  /** The ticked tasks that no filter hides. */
  readonly chosen: ComputedRef<readonly CheckRow[]>
  readonly ticks: RowTicks
  /**
   * Asks for a reload. It's called after a success and also when a response shows that the rows
   * are outdated.
   */
  readonly changed: () => void
}

export function createDeciding(deps: DecidingDeps) {
  const { duban, todos, scope, board, list, chosen, ticks, changed, toast, who } = deps
  // The state is shallow, so only replacing a property such as `rejecting` triggers updates, not
  // changing something inside its row.
  const state = shallowReactive({
    busy: false,
    /** The result of the last decision. */
    notice: '',
    rejecting: null as null | {
      readonly row: CheckRow
      readonly form: ReturnType<typeof createForm<Reason>>
    },
  })

  // Starts from `chosen`, not from all ticks, so a task that a filter hides can't get into a
  // batch.
  const ready = computed(() =>
    chosen.value.filter(({ program }) => program.ready).map(({ id }) => id),
  )

  /** Removes the rows at once instead of waiting until the lists have reloaded. */
  function settle(ids: readonly number[], notice: string) {
    // With an empty `ids` no row disappears, but the notice is still shown and the reload still
    // requested. `acceptTicked` relies on this for partial results.
    state.notice = notice
    board.change(boardWithout(new Set(ids)))
    list.change(pageWithout(new Set(ids)))
    changed()
  }

  async function accept(row: CheckRow) {
    if (scope.readOnly) return toast.error(READ_ONLY)
    // Created before the request and checked after it, so that a response isn't applied once
    // another person is signed in.
    const isSame = samePerson(who)
    const response = await todos.accept(row.id)
    if (!isSame()) return
    // An outdated response asks for a reload and then goes on, so a failed one still shows its
    // error as well.
    if (isOutdated(response)) changed()
    if (!response.ok)
      return toast.error(writeFailureText(response, acceptFailure(response), row.title))
    settle([row.id], isDropRequest(row) ? '已同意不做' : '已验收通过')
  }

  async function acceptTicked() {
    if (state.busy) return
    if (scope.readOnly) return toast.error(READ_ONLY)
    if (ready.value.length === 0) return toast.info('选中的行里没有程序已核对过的')
    state.busy = true
    // Remembers what was chosen before the wait. A task that gets ticked while the request runs
    // isn't in this set and so keeps its tick below.
    const before = new Set<RowKey>(chosen.value.map(({ id }) => id))
    // `busy` is cleared before the result is looked at, so the early returns below can't leave the
    // button locked. A null result ends without any message.
    const sent = await sendInChunks(ready.value, CHUNK_SIZE, duban.acceptBatch, samePerson(who))
    state.busy = false
    if (sent === null) return
    const { reached, responses, refusal } = sent
    // A refusal doesn't end the method: its error is shown, and the tasks in `reached` are still
    // counted and settled.
    if (refusal) toast.error(writeFailureText(refusal, batchFailure(refusal)))
    if (reached.length === 0) return
    const [accepted, skipped, failed] = ['accepted', 'skipped', 'failed'].map((name) =>
      sumOf(responses, name),
    )
    // Unticks the chosen tasks that weren't sent. All sent tasks stay ticked until the reload removes
    // the accepted ones, as the ids of skipped tasks are unknown.
    const others = [...ticks.state.ticked].filter((id) => !before.has(id))
    // With 1, 2, 3 and a hidden 9 ticked, of which 1 and 2 are ready, the new ticks are 1, 2 and
    // 9. After a refusal the ticks stay as they are, so the remaining tasks are still selected.
    if (!refusal) ticks.tick([...reached, ...others])
    // Rows are removed at once only if the whole batch was accepted. With 3 tasks reached and 2
    // accepted, no row is removed here and the reload has to sort them out.
    const areAllAccepted = accepted === reached.length
    settle(
      areAllAccepted ? reached : [],
      `已批量通过 ${accepted} 件，跳过 ${skipped} 件，失败 ${failed} 件`,
    )
  }

  // Only opens the form. The request is sent by `save`, and `done` then removes the row.
  function reject(row: CheckRow) {
    if (scope.readOnly) return toast.error('只读视角，不能退回')
    const form = createForm<Reason>(
      { reason: '' },
      {
        who,
        toast,
        // Null means success. A plain string reports a failed request, while a `Refusal` also
        // names the field to correct. The trimmed text is both checked and sent, so a reason of
        // spaces counts as missing.
        async save({ reason }): Promise<string | Refusal<Reason> | null> {
          const text = reason.trim()
          if (text === '') return { text: '写清退回原因', fields: ['reason'] }
          const response = await todos.reject(row.id, text)
          if (isOutdated(response)) changed()
          return response.ok ? null : writeFailureText(response, rejectFailure(response))
        },
        done: () => settle([row.id], '已退回，让负责人重做'),
      },
    )
    state.rejecting = { row, form }
  }

  return Object.freeze({ state, ready, accept, acceptTicked, reject })
}
