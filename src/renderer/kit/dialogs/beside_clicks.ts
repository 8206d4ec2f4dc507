import { ref, watch } from 'vue'

const DOUBLE_CLICK_MS = 500

/**
 * Whether a click beside a dialog may close it: the second one of a double click on what has opened
 * it lands there, too.
 */
export function useBesideClicks(isOpen: () => boolean) {
  const count = ref(false)
  watch(
    isOpen,
    (open, _, onOver) => {
      count.value = false
      if (!open) return
      const timer = setTimeout(() => (count.value = true), DOUBLE_CLICK_MS)
      onOver(() => clearTimeout(timer))
    },
    { immediate: true },
  )
  return count
}
