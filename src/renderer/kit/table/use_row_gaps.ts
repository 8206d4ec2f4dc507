import { nextTick, onScopeDispose, shallowRef, watch } from 'vue'
import { leaveGaps, NO_GAPS, visibleGaps } from './row_gaps'
import type { RowGaps, Viewport } from './row_gaps'
import type { RowKey } from './table_ticks'

/** A mouse that hasn't moved for so long was left lying. On an item somebody may still read that. */
const LEFT_LYING_MS = { onItem: 60_000, elsewhere: 10_000 }
/** A finger slips on the wheel. */
const WHEELED_PX = 20

/** An open menu lies over its row, and takes the mouse from it. */
const hasMouse = (element: HTMLElement | null) => element?.matches(':hover, :has(:hover)') === true

export const placeOf = (item: HTMLElement) => Number(item.dataset.index)

/** What stays where it is: the item under the mouse, else the uppermost one. */
export const stillAmong = (items: readonly HTMLElement[]) => items.find(hasMouse) ?? items[0]

export interface GappedList {
  readonly keys: () => readonly RowKey[]
  /** Where each item begins with the gap above it, and where the last one ends. */
  readonly tops: () => ArrayLike<number>
  readonly heightAt: (place: number) => number
  readonly sight: () => Viewport
  /** The items in sight, and what is drawn below them; of all lists in this element, if there is one. */
  readonly seenItems: (within?: HTMLElement) => readonly HTMLElement[]
  /** Draws what has come into sight. */
  readonly look: () => void
}

/**
 * The gaps that items leave while a hand is on their list. They go once it leaves, takes to the
 * keys, wheels up at the list's head or is left lying; what is scrolled out of sight goes at once. The
 * items that one sees stay where they are meanwhile.
 */
export function useRowGaps({ keys, tops, heightAt, sight, seenItems, look }: GappedList) {
  const gaps = shallowRef(NO_GAPS)
  /** What scrolls with the list moves up with it. */
  let pane: HTMLElement | null = null
  let movedAt = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  /** How much longer the mouse may lie still. */
  function patience() {
    const isOnItem = seenItems(pane ?? undefined).some(hasMouse)
    return movedAt + LEFT_LYING_MS[isOnItem ? 'onItem' : 'elsewhere'] - performance.now()
  }
  const isHandHere = () => hasMouse(pane) && patience() > 0

  /** What is empty once other items have taken the place of these. */
  function gapsLeft(before: readonly RowKey[], now: readonly RowKey[]): RowGaps {
    if (now.length === 0 || !isHandHere()) return NO_GAPS
    const end = pane?.getBoundingClientRect().bottom ?? 0
    const seen = seenItems()
      .filter((item) => item.getBoundingClientRect().top < end)
      .map((item) => ({ key: before[placeOf(item)] ?? '', height: item.offsetHeight }))
    return leaveGaps(gaps.value, seen, now, heightAt, seen[0]?.key === before[0])
  }

  async function leave(left: RowGaps) {
    const still = pane && stillAmong(seenItems(pane))
    const stood = still?.getBoundingClientRect().top ?? 0
    gaps.value = left
    await nextTick()
    if (pane && still?.isConnected) pane.scrollTop += still.getBoundingClientRect().top - stood
    look()
  }

  function close() {
    if (gaps.value !== NO_GAPS) void leave(NO_GAPS)
  }

  function cut() {
    if (gaps.value === NO_GAPS) return
    const places = new Map<RowKey | null, number>(keys().map((key, at) => [key, at]))
    const topOf = (key: RowKey | null) => tops()[places.get(key) ?? keys().length] ?? 0
    void leave(visibleGaps(gaps.value, sight(), topOf))
  }

  function closeOnceLeftLying() {
    clearTimeout(timer)
    const wait = patience()
    if (wait > 0) timer = setTimeout(closeOnceLeftLying, wait)
    else close()
  }
  const watchHand = () => (gaps.value === NO_GAPS ? clearTimeout(timer) : closeOnceLeftLying())
  // What has gone no longer lies under the mouse by then.
  watch(gaps, watchHand, { flush: 'post' })

  const noteHand = () => void (movedAt = performance.now())
  function onWheel({ deltaY }: WheelEvent) {
    noteHand()
    if (deltaY < -WHEELED_PX && pane?.scrollTop === 0) close()
  }

  const over = new AbortController()
  onScopeDispose(() => {
    over.abort()
    clearTimeout(timer)
  })
  /** For what scrolls with the list, once it is there. */
  function follow(found: HTMLElement) {
    pane = found
    noteHand()
    const { signal } = over
    pane.addEventListener('pointermove', noteHand, { signal })
    pane.addEventListener('pointerdown', noteHand, { signal, capture: true })
    pane.addEventListener('wheel', onWheel, { signal, passive: true })
    pane.addEventListener('scrollend', cut, { signal })
    pane.addEventListener('mouseleave', close, { signal })
    document.addEventListener('keydown', close, { signal })
  }

  return { gaps, gapsLeft, isHandHere, follow }
}
