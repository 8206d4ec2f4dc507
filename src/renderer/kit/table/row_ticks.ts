import { shallowReactive, watch } from 'vue'
import type { RowKey } from './table_ticks'

/**
 * The ticked rows of a list. They stay ticked while a filter hides them or a reload fails, until
 * the row itself is removed. `rows` returns all rows, or null while they haven't loaded.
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
