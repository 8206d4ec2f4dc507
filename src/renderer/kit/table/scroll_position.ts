import { nextTick } from 'vue'

/** The elements that scroll a list: scroll areas of screens and tables, drawers and dialogs. */
const SCROLLERS = '.td-scroller, .el-drawer__body, .el-dialog__body'

export const scrollerOf = (list: HTMLElement | null) =>
  list?.closest<HTMLElement>(SCROLLERS) ?? null

/** The rendered rows of one list, or of all lists in a scroll area. */
export const rowsIn = (element: HTMLElement | null) => [
  ...(element?.querySelectorAll<HTMLElement>('[data-index]') ?? []),
]

/** The distance of visible rows from the top of the window, the row under the pointer first. */
export type RowPositions = Map<HTMLElement, number>
const measured = new WeakMap<HTMLElement, RowPositions>()

/**
 * Measures the visible rows of a scroll area before they change. Its lists are rendered one after
 * the other, so all of them use the positions that were measured for the first one.
 */
export function measureRows(scroller: HTMLElement): RowPositions {
  const known = measured.get(scroller)
  if (known) return known
  const top = scroller.getBoundingClientRect().top
  const rows = rowsIn(scroller).filter((row) => row.getBoundingClientRect().bottom > top)
  const hovered = rows.filter((row) => row.matches(':hover'))
  const positions = new Map(
    [...hovered, ...rows].map((row) => [row, row.getBoundingClientRect().top]),
  )
  measured.set(scroller, positions)
  void nextTick(() => measured.delete(scroller))
  return positions
}

/**
 * Scrolls the first measured row that still exists back to its old position. Returns how many
 * pixels it is still too low, as a short list can't be scrolled far enough.
 */
export function restoreRows(scroller: HTMLElement, positions: RowPositions): number {
  for (const [row, top] of positions) {
    if (!row.isConnected) continue
    scroller.scrollTop += row.getBoundingClientRect().top - top
    return row.getBoundingClientRect().top - top
  }
  return 0
}
