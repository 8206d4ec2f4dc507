/** Ticking off plan items, each with a moment to take it back. */
import { shallowReactive } from 'vue'
import type { Timers } from '../../../core/tools/timers'
import type { planApi } from '../../areas/plans/shared/plan_api'

const UNDO_MS = 4000

/**
 * A row that moves; in "done" it can be taken back. One that is "over" can't, and waits for the mouse
 * to leave. Rows at rest have no state.
 */
export type RowState = 'busy' | 'done' | 'undoing' | 'over'

export interface CompletionDeps {
  readonly setTaskStatus: typeof planApi.setTaskStatus
  readonly timers: Timers
  readonly complain: (text: string) => void
  /** Whether the mouse is on the rows: none may come under it that it wasn't aimed at. */
  readonly isUnderHand: () => boolean
  /** The row goes: its item is done for good. */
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

  /** What can't be taken back any more leaves, and others move up. */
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
    /** How many were ever begun. */
    begun: () => begun,
    /** Resolves as soon as no row moves. */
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
