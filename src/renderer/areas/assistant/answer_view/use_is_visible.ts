/*
 * A watcher points a single IntersectionObserver at the getter's current element, and the
 * observer's callback writes the returned ref.
 */
import { onScopeDispose, ref, watch } from 'vue'

/** Whether an element exists and is visible in the viewport. */
export function useIsVisible(element: () => HTMLElement | null) {
  const isVisible = ref(false)
  const observer = new IntersectionObserver((entries) => {
    isVisible.value = entries.at(-1)?.isIntersecting ?? false
  })
  watch(
    element,
    (now) => {
      // Drops the previous element, whose later entries would otherwise overwrite the flag.
      observer.disconnect()
      if (now) observer.observe(now)
      else isVisible.value = false
    },
    { flush: 'post' },
  )
  onScopeDispose(() => observer.disconnect())
  return isVisible
}
