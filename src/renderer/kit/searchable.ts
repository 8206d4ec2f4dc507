import { computed, ref } from 'vue'

/**
 * Makes a select searchable: Enter picks the first option that matches the typed text. Before
 * anything is typed, Enter keeps the current choice.
 *
 *     const searchable = useSearchable()
 *     <el-select v-bind="searchable">
 */
export function useSearchable() {
  const isSearching = ref(false)
  /**
   * Set by the first focus. The options are then rendered even while the dropdown is closed: Enter
   * can't pick options that are rendered only after the first letter.
   */
  const wasFocused = ref(false)
  return computed(() => ({
    filterable: true,
    defaultFirstOption: isSearching.value,
    ...(wasFocused.value && { persistent: true }),
    onFocus: () => void (wasFocused.value = true),
    onBeforeinputCapture: () => void (isSearching.value = true),
    onVisibleChange(isOpen: boolean) {
      if (!isOpen) isSearching.value = false
    },
  }))
}
