import { nextTick } from 'vue'

/** What may scroll a list: the rows of a screen, an element of its own, the body of a drawer or dialog. */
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
 * Measures the rows of a scroll area before they change. Its lists render one after the other, so the
 * first of them measures for all.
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
 * Scrolls so that the first of these rows that is left is where it was. Returns by how many pixels
 * it is still too low, because the list is too short to be scrolled further.
 */
export function restoreRows(scroller: HTMLElement, positions: RowPositions): number {
  for (const [row, top] of positions) {
    if (!row.isConnected) continue
    scroller.scrollTop += row.getBoundingClientRect().top - top
    return row.getBoundingClientRect().top - top
  }
  return 0
}
