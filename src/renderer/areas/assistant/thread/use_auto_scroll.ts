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
    if (following.value) heard?.scrollTo({ top: heard.scrollHeight })
  }

  let heard: HTMLElement | null = null
  let room = { clientWidth: 0, clientHeight: 0 }
  /** Scrolls back to the end after a change of size, as the lines may break differently. */
  const sizes = new ResizeObserver(() => {
    if (!heard) return
    const { clientWidth, clientHeight, scrollHeight, scrollTop } = heard
    const wasAtEnd = scrollHeight - room.clientHeight - scrollTop <= FOLLOW_GAP
    if (wasAtEnd || clientWidth !== room.clientWidth) void toEnd()
    room = { clientWidth, clientHeight }
  })
  function hear(element: HTMLElement | null) {
    heard?.removeEventListener('scroll', onScroll)
    sizes.disconnect()
    heard = element
    heard?.addEventListener('scroll', onScroll, { passive: true })
    if (heard) sizes.observe(heard)
  }
  watch(scroller, hear, { flush: 'post', immediate: true })
  onScopeDispose(() => hear(null))

  return {
    following,
    toEnd,
    jumpToEnd() {
      following.value = true
      return toEnd()
    },
  }
}
