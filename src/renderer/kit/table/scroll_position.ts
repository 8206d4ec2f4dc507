import { nextTick } from 'vue'

/** The elements that scroll a list: scroll areas of screens and tables, drawers and dialogs. */
const SCROLLERS = '.td-scroller, .el-drawer__body, .el-dialog__body'

export const scrollerOf = (list: HTMLElement | null) =>
  list?.closest<HTMLElement>(SCROLLERS) ?? null

/** The rendered rows of one list, or of all lists in a scroll area. */
export const rowsIn = (element: HTMLElement | null) => [
  ...(element?.querySelectorAll<HTMLElement>('[data-index]') ?? []),
]

let pointerY = -1
/** Remembers where the pointer is. Browsers don't apply `:hover` to inert rows. */
export const trackPointer = ({ clientY }: MouseEvent) => void (pointerY = clientY)

/** Whether the pointer is over a list of the scroll area. */
export const isListHovered = (scroller: HTMLElement | null) =>
  (scroller?.querySelector('table:hover, .virtual-list:hover') ?? null) !== null

/**
 * The distance of rows from the top of the window: first the row under the pointer, then all
 * rendered rows that aren't above the viewport.
 */
export type RowPositions = Map<HTMLElement, number>
const measured = new WeakMap<HTMLElement, RowPositions>()

/**
 * Measures the rows of a scroll area before a change is rendered. Several lists in the area share
 * the first measurement, as rendering the first list already moves the next ones.
 */
export function measureRows(scroller: HTMLElement): RowPositions {
  const known = measured.get(scroller)
  if (known) return known
  const top = scroller.getBoundingClientRect().top
  const rows = rowsIn(scroller).filter((row) => row.getBoundingClientRect().bottom > top)
  const isHovered = isListHovered(scroller)
  const hovered = rows.filter((row) => {
    const box = row.getBoundingClientRect()
    return isHovered && box.top <= pointerY && pointerY < box.bottom
  })
  const positions = new Map(
    [...hovered, ...rows].map((row) => [row, row.getBoundingClientRect().top]),
  )
  measured.set(scroller, positions)
  void nextTick(() => measured.delete(scroller))
  return positions
}

/**
 * Scrolls so that the first measured row that still exists is back at its old position. Returns by
 * how many pixels the row is still too low, as a short list can't be scrolled far enough.
 */
export function restoreRows(scroller: HTMLElement, positions: RowPositions): number {
  for (const [row, top] of positions) {
    if (!row.isConnected) continue
    scroller.scrollTop += row.getBoundingClientRect().top - top
    return row.getBoundingClientRect().top - top
  }
  return 0
}
