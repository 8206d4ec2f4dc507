import { nextTick, onMounted, onScopeDispose, shallowRef, watch } from 'vue'
import { isFocusLost } from '../interaction/restore_focus'
import { mergeRows } from './merge_rows'
import type { ListRow } from './merge_rows'
import { rowsIn, scrollerOf, trackPointer } from './scroll_position'
import type { RowKey } from './table_ticks'

export interface HeldRowsOptions<Row> {
  readonly rows: () => readonly Row[]
  /** Rows with equal keys are numbered in the returned rows. */
  readonly keyOf: (row: Row) => RowKey
  /** The element that contains the rows. Each row has its index as `data-index`. */
  readonly list: () => HTMLElement | null
  /** How many pixels at the top of the scroll area a sticky header covers. */
  readonly covered?: () => number
  /** Whether clicks on the rows do something. If not, removed rows don't stay. */
  readonly isClickable?: () => boolean
  /** Changes with the filter or search. */
  readonly queryKey: () => unknown
  /** The loaded data. If only the rows change, the user has filtered or sorted them. */
  readonly source?: () => readonly unknown[]
}

/** Whether the pointer is over a list, over a drawer beside it, or over a dialog of that drawer. */
function isHovered(area: HTMLElement | null) {
  if (area?.matches(':hover')) return true
  const drawer = document.querySelector('.nonmodal-drawer')
  const isBeside = drawer !== null && !drawer.contains(area)
  return isBeside && document.querySelector('.nonmodal-drawer:hover, .el-overlay:hover') !== null
}

/** Numbers repeated keys, as each rendered row needs a key of its own. */
function withUniqueKeys<Row>(rows: readonly Row[], keyOf: (row: Row) => RowKey) {
  const counts = new Map<RowKey, number>()
  return rows.map((row): ListRow<Row> => {
    const key = keyOf(row)
    const count = (counts.get(key) ?? 0) + 1
    counts.set(key, count)
    return { key: count === 1 ? key : `${key}\n${count}`, row, isRemoved: false }
  })
}

/**
 * Returns the rows to render. While the pointer is over the scroll area or a drawer beside it,
 * removed rows stay in place and the other rows keep their order, so that a click hits the intended
 * row.
 */
export function useHeldRows<Row>({
  rows,
  keyOf,
  list,
  covered = () => 0,
  isClickable = () => true,
  queryKey,
  source = () => [],
}: HeldRowsOptions<Row>) {
  const listRows = () => withUniqueKeys(rows(), keyOf)
  let current: readonly ListRow<Row>[] = listRows()
  const held = shallowRef(current)
  const isHolding = shallowRef(false)
  /** False after a key press: the keyboard cursor must not land on a removed row. */
  let isPointerUsed = true
  let area: HTMLElement | null = null

  watch([rows, queryKey, source], ([, query, data], [, formerQuery, formerData]) => {
    const former = current
    current = listRows()
    const hasSameKeys =
      current.length === former.length && current.every(({ key }, at) => key === former[at]?.key)
    const hasSameData = data.length > 0 && data.every((each, at) => each === formerData[at])
    const isFiltered = query !== formerQuery || (hasSameData && !hasSameKeys)
    // Data are null while another scope, such as another company, loads, and if that fails. The
    // old rows must not stay then.
    const isLoaded = data.every((each) => each !== null)
    isHolding.value = isPointerUsed && isHovered(area) && !isFiltered && isLoaded && isClickable()
    held.value = isHolding.value ? mergeRows(held.value, current) : current
  })

  function release() {
    isHolding.value = false
    held.value = current
  }

  /** Drops the removed rows that are out of view, or all of them if no other rows are visible. */
  function onScrolled() {
    if (!area || !isHolding.value) return
    const { top, bottom } = area.getBoundingClientRect()
    const visible = rowsIn(area).filter((row) => {
      const box = row.getBoundingClientRect()
      return box.bottom > top + covered() && box.top < bottom
    })
    if (visible.every((row) => row.inert)) {
      release()
      return
    }
    const places = new Set(
      visible.filter((row) => list()?.contains(row)).map((row) => Number(row.dataset.index)),
    )
    held.value = held.value.filter(({ isRemoved }, at) => !isRemoved || places.has(at))
  }

  // When the row with the focused control is removed, the list is focused instead.
  let focused: Element | null = null
  watch(held, async () => {
    await nextTick()
    const isRowGone = focused !== null && (!focused.isConnected || focused.matches('[inert] *'))
    if (isRowGone && isFocusLost())
      list()?.closest<HTMLElement>('[tabindex]')?.focus({ preventScroll: true })
  })

  const disposal = new AbortController()
  onScopeDispose(() => disposal.abort())
  onMounted(() => {
    area = scrollerOf(list()) ?? list()
    const { signal } = disposal
    const onPointer = (event: MouseEvent) => {
      isPointerUsed = true
      trackPointer(event)
    }
    for (const name of ['pointermove', 'pointerdown', 'wheel'] as const)
      document.addEventListener(name, onPointer, { signal, capture: true, passive: true })
    const releaseOutside = () => {
      if (isHolding.value && !isHovered(area)) release()
    }
    area?.addEventListener('mouseleave', releaseOutside, { signal })
    // After a drawer has closed, the pointer may be on its way to the next row. A click elsewhere
    // shows that it isn't.
    document.addEventListener('pointerdown', releaseOutside, { signal, capture: true })
    area?.addEventListener('scrollend', onScrolled, { signal })
    const onKey = () => {
      isPointerUsed = false
      release()
    }
    document.addEventListener('keydown', onKey, { signal, capture: true })
    const onFocus = ({ target }: FocusEvent) => {
      focused = target instanceof Element && list()?.contains(target) ? target : null
    }
    document.addEventListener('focusin', onFocus, { signal })
  })

  return { held, isHolding }
}
