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
  /** Focusing the select renders its options: Enter can't pick those that appear while typing. */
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
