/** Completes plan items. Each completion can be undone for a few seconds. */
import { shallowReactive } from 'vue'
import type { Timers } from '../../../core/tools/timers'
import type { planApi } from '../../areas/plans/shared/plan_api'

const UNDO_MS = 4000

/**
 * The state of a row whose checkbox was clicked. Other rows have none.
 *
 * - `busy`: the item is being completed
 * - `done`: the item is completed, and this can be undone
 * - `undoing`: the completion is being undone
 * - `over`: the time to undo is over; the row is removed once the pointer has left the list
 */
export type RowState = 'busy' | 'done' | 'undoing' | 'over'

export interface CompletionDeps {
  readonly setTaskStatus: typeof planApi.setTaskStatus
  readonly timers: Timers
  readonly showError: (text: string) => void
  /**
   * Whether the pointer is over the rows. Completed rows are then kept, so that no other row moves
   * under the pointer.
   */
  readonly isHovered: () => boolean
  /** Removes the row of a completed item. */
  readonly removeItem: (id: number) => void
}

export function createCompletions({
  setTaskStatus,
  timers,
  showError,
  isHovered,
  removeItem,
}: CompletionDeps) {
  const state = shallowReactive({ rows: new Map() as ReadonlyMap<number, RowState> })
  const undoTimers = new Map<number, unknown>()
  let startedCount = 0
  let waiting: (() => void)[] = []
  let stopped = false

  function setRow(id: number, row: RowState | null) {
    const rows = new Map(state.rows)
    if (row === null) rows.delete(id)
    else rows.set(id, row)
    state.rows = rows
    if (rows.size > 0) return
    waiting.forEach((resolve) => resolve())
    waiting = []
  }

  /** Removes the completed rows that can't be undone any more. */
  function removeFinished() {
    for (const [id, row] of state.rows) {
      if (row !== 'over') continue
      removeItem(id)
      setRow(id, null)
    }
  }

  function openUndo(id: number) {
    setRow(id, 'done')
    const end = () => {
      undoTimers.delete(id)
      setRow(id, 'over')
      if (!isHovered()) removeFinished()
    }
    undoTimers.set(id, timers.setTimeout(end, UNDO_MS))
  }

  async function complete(id: number) {
    if (state.rows.has(id)) return
    startedCount += 1
    setRow(id, 'busy')
    const { ok } = await setTaskStatus(id, 'completed')
    if (stopped) return
    if (ok) openUndo(id)
    else {
      setRow(id, null)
      showError('完成没成功，请再点一次')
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
      showError('撤销没成功，请再点一次')
    }
  }

  /** Whether the item is completed, although its row is still shown. */
  function isDone(id: number) {
    const row = state.rows.get(id)
    return row !== undefined && row !== 'busy'
  }

  return Object.freeze({
    state,
    isDone,
    complete,
    undoTask,
    removeFinished,
    /** Counts completions, so that callers can detect one that started during a request. */
    startedCount: () => startedCount,
    /** Resolves once no completion is running or can be undone, and completed rows are removed. */
    whenIdle: () =>
      new Promise<void>((resolve) => {
        if (state.rows.size === 0) resolve()
        else waiting.push(resolve)
      }),
    stop() {
      stopped = true
      undoTimers.forEach((timer) => timers.clearTimeout(timer))
    },
  })
}
