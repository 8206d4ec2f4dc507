import { shallowReactive, watch } from 'vue'
import type { RowKey } from './table_ticks'

/**
 * The ticked rows of a list. A row stays ticked while a filter hides it or a reload fails, until it
 * is removed from the list. `rows` returns the unfiltered rows, or null before they have loaded.
 */
export function createRowTicks(rows: () => readonly { readonly id: number }[] | null) {
  const state = shallowReactive({ ticked: new Set() as ReadonlySet<RowKey> })
  const tick = (keys: Iterable<RowKey>) => void (state.ticked = new Set(keys))
  watch(
    rows,
    (now) => {
      if (now && state.ticked.size > 0)
        tick(now.map(({ id }) => id).filter((id) => state.ticked.has(id)))
    },
    { flush: 'sync' },
  )
  return Object.freeze({ state, tick })
}
export type RowTicks = ReturnType<typeof createRowTicks>
