import { computed, nextTick, onMounted, onUnmounted, shallowRef, watch } from 'vue'
import { longestIncreasing, NO_GAPS } from './row_gaps'
import type { RowGaps } from './row_gaps'
import type { RowKey } from './table_ticks'
import { placeOf, stillAmong, useRowGaps } from './use_row_gaps'

/** What may scroll a list: the rows of a screen, a box of its own, the middle of a drawer or dialog. */
const SCROLLERS = '.td-scroller, .el-drawer__body, .el-dialog__body'
/** How many items are drawn above and below what is in sight. */
const SPARE = 6
/** Heights are rounded: what is about to come into sight counts as seen. */
const NEAR_PX = 40

export interface VirtualRowsOptions {
  readonly keys: () => readonly RowKey[]
  /** How high an item is, in pixels, as long as nobody has seen it. */
  readonly guess: (at: number) => number
  /** The element that holds the items; each of them carries its place as `data-index`. */
  readonly body: () => HTMLElement | null
  /** What stands in front of the list's top while it scrolls, in pixels. */
  readonly covered?: () => number
  /** So many items are drawn in any case. */
  readonly least?: number
  /** Changes with the question that the items answer; those of another one begin at the top. */
  readonly queryKey?: () => unknown
  /** What the items are taken from: while it stays the same, none has gone but by a filter. */
  readonly source?: () => readonly unknown[]
}

const drawnItems = (list: HTMLElement | null) => [
  ...(list?.querySelectorAll<HTMLElement>('[data-index]') ?? []),
]

const blankBelow = (pane: HTMLElement) => {
  const end = pane.lastElementChild?.getBoundingClientRect().bottom ?? Infinity
  return Math.max(0, pane.getBoundingClientRect().bottom - end)
}

/**
 * What stays where it is: the item under the mouse, else the uppermost one in sight. One that was
 * moved is not followed.
 */
function anchorAmong(
  seen: readonly HTMLElement[],
  placeNow: (item: HTMLElement) => number | undefined,
) {
  const still = longestIncreasing(seen.flatMap((item) => placeNow(item) ?? []))
  const staying = seen.filter((item) => still.has(placeNow(item) ?? -1))
  const item = stillAmong(staying)
  return (
    item && {
      from: placeOf(item),
      to: placeNow(item) ?? 0,
      distance: item.getBoundingClientRect().top,
    }
  )
}

/** Where each item begins with the gap above it, and where the last one ends. */
function topsOf(keys: readonly RowKey[], gaps: RowGaps, heightAt: (at: number) => number) {
  const tops = new Float64Array(keys.length + 1)
  keys.forEach((key, at) => {
    tops[at + 1] = (tops[at] ?? 0) + (gaps.get(key) ?? 0) + heightAt(at)
  })
  return tops
}

/** The item at a height, the last one below the end. */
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
 * Draws of a long list what is in sight, whoever scrolls it. Rows that come or go above leave those
 * in sight where they are, so that nobody clicks on the wrong one.
 */
export function useVirtualRows({
  keys,
  guess,
  body,
  covered = () => 0,
  least = 0,
  queryKey = () => null,
  source = () => [],
}: VirtualRowsOptions) {
  /** Stays the same while the items do: they are often handed over anew. */
  const held = computed<readonly RowKey[]>((before) => {
    const now = keys()
    const isSame = before?.length === now.length && now.every((key, at) => key === before[at])
    return isSame ? before : now
  })
  const isShort = () => held.value.length <= least
  const heights = new Map<RowKey, number>()
  const heightAt = (at: number) => heights.get(held.value[at] ?? '') ?? guess(at)
  /** Rises when a height turns out to be another. */
  const measured = shallowRef(0)
  /** While a hand is here, what goes leaves a gap: nothing moves up under it. */
  const { gaps, gapsLeft, isHandHere, follow } = useRowGaps({
    keys: () => held.value,
    tops: () => tops.value,
    heightAt,
    sight: () => ({
      from: scrolled() + covered() - NEAR_PX,
      to: scrolled() + (scroller?.clientHeight ?? 0) + NEAR_PX,
    }),
    seenItems,
    look,
  })
  const gapAbove = (key: RowKey | null) => gaps.value.get(key) ?? 0
  const tops = computed(() => {
    void measured.value
    return topsOf(held.value, gaps.value, heightAt)
  })
  // As many as a window can hold, until it is known how many the list does.
  const range = shallowRef({ from: 0, to: itemAt(tops.value, innerHeight) + 1 })

  let scroller: HTMLElement | null = null
  let sizes: ResizeObserver | null = null

  /** How far the list's top lies above the top edge of what one sees. */
  const scrolled = () => {
    const list = body()
    if (!scroller || !list) return 0
    return scroller.getBoundingClientRect().top - list.getBoundingClientRect().top
  }

  function look() {
    if (!scroller || scroller.clientHeight === 0) return
    const top = scrolled()
    const from = itemAt(tops.value, top)
    const to = itemAt(tops.value, top + scroller.clientHeight) + 1
    const { from: first, to: last } = range.value
    const count = held.value.length
    if (from >= first && to <= last) return
    range.value = { from: Math.max(0, from - SPARE), to: Math.min(count, to + SPARE) }
  }

  /** Takes the heights of what is drawn; answers whether one was another than thought. */
  function measure(): boolean {
    let changed = false
    for (const item of drawnItems(body())) {
      const key = held.value[placeOf(item)]
      const height = item.offsetHeight
      if (key === undefined || height === 0) continue
      if (heightAt(placeOf(item)) !== height) changed = true
      heights.set(key, height)
    }
    if (changed) measured.value += 1
    return changed
  }

  function seenItems(list = body()) {
    const edge = (scroller?.getBoundingClientRect().top ?? 0) + covered()
    return drawnItems(list).filter((item) => item.getBoundingClientRect().bottom > edge)
  }

  /** At its top a list shows what comes in, unless somebody has their hands on it. */
  const mayMove = () => {
    const list = body()
    return scrolled() <= 0 && !list?.matches(':hover') && !list?.contains(document.activeElement)
  }

  watch([held, queryKey, source] as const, async (after, [before, former, formerSource]) => {
    const [now, question, from] = after
    if (now === before && question === former) return
    const isFiltered = from.length > 0 && from.every((each, at) => each === formerSource[at])
    gaps.value = isFiltered || question !== former ? NO_GAPS : gapsLeft(before, now)
    const places = new Map(now.map((key, at) => [key, at]))
    // Whoever asks where things lie makes the browser lay out the whole page at once.
    const kept =
      before.length === 0 || question !== former || mayMove()
        ? undefined
        : anchorAmong(seenItems(), (item) => places.get(before[placeOf(item)] ?? ''))
    if (kept) {
      const shift = kept.to - kept.from
      const { from, to } = range.value
      range.value = { from: Math.max(0, from + shift), to: Math.min(now.length, to + shift) }
    } else if (isShort()) return
    await nextTick()
    measure()
    await nextTick()
    const item = kept && body()?.querySelector(`[data-index="${String(kept.to)}"]`)
    if (item && scroller) {
      const drift = () => item.getBoundingClientRect().top - kept.distance
      scroller.scrollTop += drift()
      if (drift() >= 1 && isHandHere()) {
        // The list is too short to be scrolled as far as it must, and may not even fill its pane.
        const gap = gapAbove(null) + drift() + blankBelow(scroller)
        gaps.value = new Map(gaps.value).set(null, gap)
        await nextTick()
        scroller.scrollTop += drift()
      }
    }
    look()
  })

  function settle() {
    measure()
    look()
  }

  onMounted(() => {
    const list = body()
    scroller = list?.closest<HTMLElement>(SCROLLERS) ?? null
    // Where nothing scrolls, all is in sight.
    if (!scroller) range.value = { from: 0, to: Infinity }
    // What scrolls with the list moves up with it.
    const pane = scroller ?? list
    if (pane) follow(pane)
    if (!list || !scroller) return
    scroller.addEventListener('scroll', look, { passive: true })
    // Tells of a new width and of items that have grown, after the first painting too.
    sizes = new ResizeObserver(settle)
    sizes.observe(scroller)
    sizes.observe(list)
  })
  onUnmounted(() => {
    scroller?.removeEventListener('scroll', look)
    sizes?.disconnect()
  })

  /** Brings an item into sight, at once: quick keys find the list where the last one left it. */
  function reveal(at: number, place: 'center' | 'nearest' = 'nearest') {
    if (!scroller) return
    measure()
    const start = tops.value[at] ?? 0
    const end = tops.value[at + 1] ?? start
    const room = scroller.clientHeight
    const top = scrolled()
    const wanted =
      place === 'center'
        ? (start + end - room - covered()) / 2
        : Math.min(Math.max(top, end - room), start - covered())
    scroller.scrollTop += wanted - top
    look()
  }

  const upTo = (at: number) => Math.min(at, held.value.length)
  const from = computed(() => (isShort() ? 0 : upTo(range.value.from)))
  const to = computed(() => upTo(isShort() ? Infinity : range.value.to))
  return {
    from,
    to,
    /** The heights that stand for what isn't drawn. */
    above: computed(() => tops.value[from.value] ?? 0),
    below: computed(() => (tops.value.at(-1) ?? 0) - (tops.value[to.value] ?? 0) + gapAbove(null)),
    /** The gap above an item, in pixels. */
    gapAbove,
    reveal,
  }
}
