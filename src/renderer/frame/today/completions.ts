/** Completes plan items, with a few seconds to undo it. */
import { shallowReactive } from 'vue'
import type { Timers } from '../../../core/tools/timers'
import type { planApi } from '../../areas/plans/shared/plan_api'

const UNDO_MS = 4000

/**
 * The state of a row whose checkbox was clicked. Other rows have none.
 *
 * - `busy`: the item is being completed
 * - `done`: the item is completed, which can be undone
 * - `undoing`: it is being undone
 * - `over`: it can't be undone any more; the row is removed once the pointer has left the list
 */
export type RowState = 'busy' | 'done' | 'undoing' | 'over'

export interface CompletionDeps {
  readonly setTaskStatus: typeof planApi.setTaskStatus
  readonly timers: Timers
  readonly complain: (text: string) => void
  /**
   * Whether the pointer is over the rows. Completed rows stay then, so that no other row moves
   * under the pointer.
   */
  readonly isUnderHand: () => boolean
  /** Removes the row of a completed item. */
  readonly onGone: (id: number) => void
}

export function createCompletions({
  setTaskStatus,
  timers,
  complain,
  isUnderHand,
  onGone,
}: CompletionDeps) {
  const state = shallowReactive({ rows: new Map() as ReadonlyMap<number, RowState> })
  const undoTimers = new Map<number, unknown>()
  let begun = 0
  let waiting: (() => void)[] = []
  let stopped = false

  function setRow(id: number, row: RowState | null) {
    const rows = new Map(state.rows)
    if (row === null) rows.delete(id)
    else rows.set(id, row)
    state.rows = rows
    if (rows.size > 0) return
    waiting.forEach((go) => go())
    waiting = []
  }

  /** Removes the completed rows that can't be undone any more. */
  function letGo() {
    for (const [id, row] of state.rows) {
      if (row !== 'over') continue
      onGone(id)
      setRow(id, null)
    }
  }

  function openUndo(id: number) {
    setRow(id, 'done')
    const end = () => {
      undoTimers.delete(id)
      setRow(id, 'over')
      if (!isUnderHand()) letGo()
    }
    undoTimers.set(id, timers.setTimeout(end, UNDO_MS))
  }

  async function complete(id: number) {
    if (state.rows.has(id)) return
    begun += 1
    setRow(id, 'busy')
    const { ok } = await setTaskStatus(id, 'completed')
    if (stopped) return
    if (ok) openUndo(id)
    else {
      setRow(id, null)
      complain('完成没成功，请再点一次')
    }
  }

  async function undoTask(id: number) {
    if (!undoTimers.has(id)) return
    timers.clearTimeout(undoTimers.get(id))
    undoTimers.delete(id)
    setRow(id, 'undoing')
    const { ok } = await setTaskStatus(id, 'pending')
    if (stopped) return
    if (ok) setRow(id, null)
    else {
      openUndo(id)
      complain('撤销没成功，请再点一次')
    }
  }

  return Object.freeze({
    state,
    complete,
    undoTask,
    letGo,
    /** The number of completions started so far. */
    begun: () => begun,
    /** Resolves once no row has a state. */
    atRest: () =>
      new Promise<void>((go) => {
        if (state.rows.size === 0) go()
        else waiting.push(go)
      }),
    stop() {
      stopped = true
      undoTimers.forEach((timer) => timers.clearTimeout(timer))
    },
  })
}
