import { onMounted, onUnmounted, ref } from 'vue'

/** How wide an element is, as that changes; 0 before it is on the page. */
export function useWidth(element: () => HTMLElement | null) {
  const width = ref(0)
  const sizes = new ResizeObserver(() => {
    width.value = element()?.clientWidth ?? 0
  })
  onMounted(() => {
    const found = element()
    if (!found) return
    // Now, so that the first painting is right already.
    width.value = found.clientWidth
    sizes.observe(found)
  })
  onUnmounted(() => sizes.disconnect())
  return width
}
