import { nextTick, onScopeDispose, ref, watch } from 'vue'

const FOLLOW_GAP = 80

/**
 * Keeps the end of a growing text visible. Scrolling up stops this, and scrolling back to the end
 * resumes it.
 */
export function useAutoScroll(scroller: () => HTMLElement | null) {
  const following = ref(true)
  let lastTop = 0
  let lastWidth = 0

  function onScroll(event: Event) {
    const { scrollHeight, clientHeight, clientWidth, scrollTop } =
      event.currentTarget as HTMLElement
    if (scrollHeight - clientHeight - scrollTop <= FOLLOW_GAP) following.value = true
    // A new width changes the scroll position, too, so it doesn't count as scrolling up.
    else if (scrollTop < lastTop && clientWidth === lastWidth) following.value = false
    lastTop = scrollTop
    lastWidth = clientWidth
  }

  async function toEnd() {
    await nextTick()
    if (following.value) container?.scrollTo({ top: container.scrollHeight })
  }

  let container: HTMLElement | null = null
  let size = { clientWidth: 0, clientHeight: 0 }
  /** Scrolls back to the end after a change of size, as the lines may break differently. */
  const sizes = new ResizeObserver(() => {
    if (!container) return
    const { clientWidth, clientHeight, scrollHeight, scrollTop } = container
    const wasAtEnd = scrollHeight - size.clientHeight - scrollTop <= FOLLOW_GAP
    if (wasAtEnd || clientWidth !== size.clientWidth) void toEnd()
    size = { clientWidth, clientHeight }
  })
  function follow(element: HTMLElement | null) {
    container?.removeEventListener('scroll', onScroll)
    sizes.disconnect()
    container = element
    container?.addEventListener('scroll', onScroll, { passive: true })
    if (container) sizes.observe(container)
  }
  watch(scroller, follow, { flush: 'post', immediate: true })
  onScopeDispose(() => follow(null))

  return {
    following,
    toEnd,
    jumpToEnd() {
      following.value = true
      return toEnd()
    },
  }
}
