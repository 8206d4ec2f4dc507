import { computed, ref } from 'vue'

export const PAGE_SIZES = [20, 50, 100]
const [FEWEST = 20] = PAGE_SIZES

/**
 * Shows the rows of a table page by page: hand `shown` to the table, the whole to a `table_pager`.
 * When rows go, it stands on the last page that has some.
 */
export function useTablePages<Row>(rows: () => readonly Row[]) {
  const wanted = ref(1)
  const size = ref(FEWEST)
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
    /** Call it with 1 when other rows are asked for. */
    turnTo: (next: number) => void (wanted.value = next),
    /** The first row in sight stays on the page. */
    resize(next: number) {
      wanted.value = Math.floor(start.value / next) + 1
      size.value = next
    },
  })
}

export type TablePages = Omit<ReturnType<typeof useTablePages>, 'shown'>

/** Whether there is more than the smallest page holds. */
export const needPager = ({ total }: Pick<TablePages, 'total'>) => total > FEWEST
