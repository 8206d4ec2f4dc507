import { computed, ref } from 'vue'

/**
 * Makes a select searchable: Enter takes the first choice that fits what was typed. Before anything
 * is typed, it leaves what was chosen.
 *
 *     const searchable = useSearchable()
 *     <el-select v-bind="searchable">
 */
export function useSearchable() {
  const isSearching = ref(false)
  /** Enter takes no choice that is drawn after the first letter, so they are as soon as one can type. */
  const isReached = ref(false)
  return computed(() => ({
    filterable: true,
    defaultFirstOption: isSearching.value,
    ...(isReached.value && { persistent: true }),
    onFocus: () => void (isReached.value = true),
    onBeforeinputCapture: () => void (isSearching.value = true),
    onVisibleChange(isOpen: boolean) {
      if (!isOpen) isSearching.value = false
    },
  }))
}
