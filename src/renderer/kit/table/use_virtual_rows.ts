import { computed, nextTick, onMounted, onUnmounted, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import { longestIncreasing } from './merge_rows'
import { isListHovered, measureRows, restoreRows, rowsIn, scrollerOf } from './scroll_position'
import type { RowKey } from './table_ticks'

/** The number of extra items rendered above and below the viewport. */
const SPARE = 6

export interface VirtualRowsOptions {
  readonly keys: () => readonly RowKey[]
  /** The estimated height of an item that hasn't been rendered yet, in pixels. */
  readonly guess: (at: number) => number
  /** The element that contains the items. Each item has its index as `data-index`. */
  readonly body: () => HTMLElement | null
  /** How many pixels at the top of the scroll area a sticky header covers. */
  readonly covered?: () => number
  /** A list of up to this many items is rendered completely. */
  readonly least?: number
  /** Changes with the filter or search. */
  readonly queryKey: () => unknown
  /** Whether `useHeldRows` is keeping rows in place under the pointer. */
  readonly isHolding: Ref<boolean>
}

const placeOf = (item: HTMLElement) => Number(item.dataset.index)

/** The empty space between the content of a scroll area and its lower edge, in pixels. */
const blankBelow = (scroller: HTMLElement) => {
  const end = scroller.lastElementChild?.getBoundingClientRect().bottom ?? Infinity
  return Math.max(0, scroller.getBoundingClientRect().bottom - end)
}

/** The top of each item in pixels, followed by the bottom of the last one. */
function topsOf(keys: readonly RowKey[], heightAt: (at: number) => number) {
  const tops = new Float64Array(keys.length + 1)
  keys.forEach((_, at) => {
    tops[at + 1] = (tops[at] ?? 0) + heightAt(at)
  })
  return tops
}

/** The index of the item at a distance from the list's top; the last one if the list is shorter. */
function itemAt(tops: Float64Array, height: number): number {
  let [low, high] = [0, Math.max(0, tops.length - 2)]
  while (low < high) {
    const middle = (low + high + 1) >> 1
    if ((tops[middle] ?? 0) <= height) low = middle
    else high = middle - 1
  }
  return low
}

/**
 * Renders only the visible items of a long list. Items that are added or removed above the viewport
 * don't move the visible ones.
 */
export function useVirtualRows({
  keys,
  guess,
  body,
  covered = () => 0,
  least = 0,
  queryKey,
  isHolding,
}: VirtualRowsOptions) {
  /** Keeps the same array while the keys are equal, as each reload creates a new one. */
  const stableKeys = computed<readonly RowKey[]>((before) => {
    const now = keys()
    const isSame = before?.length === now.length && now.every((key, at) => key === before[at])
    return isSame ? before : now
  })
  const isShort = () => stableKeys.value.length <= least
  const heights = new Map<RowKey, number>()
  const heightAt = (at: number) => heights.get(stableKeys.value[at] ?? '') ?? guess(at)
  /** Increases when a measured height differs from the known or estimated one. */
  const measured = shallowRef(0)
  const tops = computed(() => {
    void measured.value
    return topsOf(stableKeys.value, heightAt)
  })
  /**
   * Empty space below the last item, in pixels. When an item is added above the pointer, the list
   * scrolls down by its height, which a short list can't do without this space.
   */
  const filler = shallowRef(0)
  watch(isHolding, () => {
    if (!isHolding.value) filler.value = 0
  })
  // Until the list has been measured, as many items as fit into the window.
  const range = shallowRef({ from: 0, to: itemAt(tops.value, innerHeight) + 1 })

  let scroller: HTMLElement | null = null
  let sizes: ResizeObserver | null = null

  /** How far the list's top is above the top of the scroll area, in pixels. */
  const scrolled = () => {
    const list = body()
    if (!scroller || !list) return 0
    return scroller.getBoundingClientRect().top - list.getBoundingClientRect().top
  }

  /** Renders the items that have been scrolled into view. */
  function updateRange() {
    if (!scroller || scroller.clientHeight === 0) return
    const top = scrolled()
    const from = itemAt(tops.value, top)
    const to = itemAt(tops.value, top + scroller.clientHeight) + 1
    const { from: first, to: last } = range.value
    const count = stableKeys.value.length
    if (from >= first && to <= last) return
    range.value = { from: Math.max(0, from - SPARE), to: Math.min(count, to + SPARE) }
  }

  /** Stores the heights of the rendered items. */
  function measure() {
    let changed = false
    for (const item of rowsIn(body())) {
      const key = stableKeys.value[placeOf(item)]
      const height = item.offsetHeight
      if (key === undefined || height === 0) continue
      if (heightAt(placeOf(item)) !== height) changed = true
      heights.set(key, height)
    }
    if (changed) measured.value += 1
  }

  /**
   * Whether added rows may push the others down: only while the list is scrolled to its top, the
   * focus is outside it, and the pointer is over no list of the scroll area.
   */
  const mayMove = () =>
    scrolled() <= 0 && !body()?.contains(document.activeElement) && !isListHovered(scroller)

  /**
   * Shifts the rendered range with the visible items. Removes moved and deleted items from
   * `positions`, as the scroll position must not follow them.
   */
  function keepInRange(before: readonly RowKey[], positions: ReturnType<typeof measureRows>) {
    const places = new Map(stableKeys.value.map((key, at) => [key, at]))
    const placeNow = (item: HTMLElement) => places.get(before[placeOf(item)] ?? '')
    const own = rowsIn(body()).filter((item) => positions.has(item))
    const inOrder = longestIncreasing(own.flatMap((item) => placeNow(item) ?? []))
    for (const item of own) if (!inOrder.has(placeNow(item) ?? -1)) positions.delete(item)

    const anchor = [...positions.keys()].find((item) => body()?.contains(item))
    if (!anchor) return
    const shift = (placeNow(anchor) ?? 0) - placeOf(anchor)
    const { from, to } = range.value
    range.value = {
      from: Math.max(0, from + shift),
      to: Math.min(stableKeys.value.length, to + shift),
    }
  }

  watch([stableKeys, queryKey] as const, async ([now, query], [before, formerQuery]) => {
    if (now === before && query === formerQuery) return
    // Measuring makes the browser lay out the whole page, so it is done only when needed.
    const positions =
      !scroller || before.length === 0 || query !== formerQuery || mayMove()
        ? null
        : measureRows(scroller)
    if (positions) keepInRange(before, positions)
    else if (isShort()) return
    await nextTick()
    measure()
    await nextTick()
    if (scroller && positions) {
      const rest = restoreRows(scroller, positions)
      if (rest >= 1 && isHolding.value) {
        filler.value += rest + blankBelow(scroller)
        await nextTick()
        restoreRows(scroller, positions)
      }
    }
    updateRange()
  })

  function settle() {
    measure()
    updateRange()
  }

  onMounted(() => {
    const list = body()
    scroller = scrollerOf(list)
    // Without a scroll area all items are visible.
    if (!scroller) range.value = { from: 0, to: Infinity }
    if (!list || !scroller) return
    scroller.addEventListener('scroll', updateRange, { passive: true })
    // The observer also fires after the first layout.
    sizes = new ResizeObserver(settle)
    sizes.observe(scroller)
    sizes.observe(list)
  })
  onUnmounted(() => {
    scroller?.removeEventListener('scroll', updateRange)
    sizes?.disconnect()
  })

  /** Scrolls an item into view, without animation: the next arrow key needs the final position. */
  function reveal(at: number, place: 'center' | 'nearest' = 'nearest') {
    if (!scroller) return
    measure()
    const start = tops.value[at] ?? 0
    const end = tops.value[at + 1] ?? start
    const { clientHeight } = scroller
    const top = scrolled()
    const wanted =
      place === 'center'
        ? (start + end - clientHeight - covered()) / 2
        : Math.min(Math.max(top, end - clientHeight), start - covered())
    scroller.scrollTop += wanted - top
    updateRange()
  }

  const upTo = (at: number) => Math.min(at, stableKeys.value.length)
  const from = computed(() => (isShort() ? 0 : upTo(range.value.from)))
  const to = computed(() => upTo(isShort() ? Infinity : range.value.to))
  return {
    from,
    to,
    /** The height of the empty space above the rendered items, in pixels. */
    above: computed(() => tops.value[from.value] ?? 0),
    /** The height of the empty space below the rendered items, in pixels. */
    below: computed(() => (tops.value.at(-1) ?? 0) - (tops.value[to.value] ?? 0) + filler.value),
    heightAt,
    reveal,
  }
}
