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
  return computed(() => ({
    filterable: true,
    defaultFirstOption: isSearching.value,
    onBeforeinputCapture: () => void (isSearching.value = true),
    onVisibleChange(isOpen: boolean) {
      if (!isOpen) isSearching.value = false
    },
  }))
}
