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
   * Whether the select has been focused. From then on its options are rendered even while the
   * dropdown is closed, as Enter can't pick options that appear only with the first typed letter.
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
