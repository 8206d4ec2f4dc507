import { onMounted, onUnmounted, ref } from 'vue'

/** The current width of an element in pixels; 0 before it is mounted. */
export function useWidth(element: () => HTMLElement | null) {
  const width = ref(0)
  const observer = new ResizeObserver(() => {
    width.value = element()?.clientWidth ?? 0
  })
  onMounted(() => {
    const mounted = element()
    if (!mounted) return
    // Set right away, so that the first paint has the right layout.
    width.value = mounted.clientWidth
    observer.observe(mounted)
  })
  onUnmounted(() => observer.disconnect())
  return width
}
