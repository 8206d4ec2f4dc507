/*
 * Feeds a ref from one IntersectionObserver, which a post-flush watcher moves to whichever element
 * the getter currently returns.
 */
import { onScopeDispose, ref, watch } from 'vue'

/** Whether an element exists and is visible in the viewport. */
export function useInSight(element: () => HTMLElement | null) {
  const inSight = ref(false)
  const observer = new IntersectionObserver((entries) => {
    // Entries are queued oldest first, so the last holds the latest state.
    inSight.value = entries.at(-1)?.isIntersecting ?? false
  })
  watch(
    element,
    (now) => {
      observer.disconnect()
      if (now) observer.observe(now)
      else inSight.value = false
    },
    { flush: 'post' },
  )
  onScopeDispose(() => observer.disconnect())
  return inSight
}
