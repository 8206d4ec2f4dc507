import { watch } from 'vue'

/** Keeps an element where it is on screen when `changes` lets something above it come or go. */
export function useHeldPlace(element: () => HTMLElement | null, changes: () => unknown) {
  const topNow = () => element()?.getBoundingClientRect().top ?? 0
  let top = 0
  watch(changes, () => void (top = topNow()))
  watch(
    changes,
    () => {
      const scroller = element()?.closest('.td-scroller')
      if (scroller) scroller.scrollTop += topNow() - top
    },
    { flush: 'post' },
  )
}
