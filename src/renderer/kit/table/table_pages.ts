import { computed, ref } from 'vue'

export const PAGE_SIZES = [20, 50, 100]
const [SMALLEST_PAGE = 20] = PAGE_SIZES

/**
 * Pagination for rows that have all been loaded. Pass `shown` to the table and the returned object
 * to a `table_pager`. If rows are removed, the last page that still has rows is shown.
 */
export function useTablePages<Row>(rows: () => readonly Row[]) {
  const wanted = ref(1)
  const size = ref(SMALLEST_PAGE)
  const page = computed(() =>
    Math.min(wanted.value, Math.max(1, Math.ceil(rows().length / size.value))),
  )
  const start = computed(() => (page.value - 1) * size.value)
  const shown = computed(() => rows().slice(start.value, start.value + size.value))

  return Object.freeze({
    get page() {
      return page.value
    },
    get size() {
      return size.value
    },
    get total() {
      return rows().length
    },
    get shown() {
      return shown.value
    },
    /** Opens a page. Call it with 1 when the filter changes. */
    turnTo: (next: number) => void (wanted.value = next),
    /** Changes the page size and opens the page that contains the current page's first row. */
    resize(next: number) {
      wanted.value = Math.floor(start.value / next) + 1
      size.value = next
    },
  })
}

export type TablePages = Omit<ReturnType<typeof useTablePages>, 'shown'>

/** Whether there are more rows than fit on the smallest page. */
export const needPager = ({ total }: Pick<TablePages, 'total'>) => total > SMALLEST_PAGE
