import { ref, watch } from 'vue'
import type { RowKey } from './table_ticks'

const PAGE = 10

/** Where a key leads from a row, among so many. */
const MOVES: Readonly<Record<string, (at: number, count: number) => number>> = Object.freeze({
  ArrowDown: (at) => at + 1,
  ArrowUp: (at) => at - 1,
  PageDown: (at) => at + PAGE,
  PageUp: (at) => at - PAGE,
  Home: () => 0,
  End: (_, count) => count - 1,
})

/**
 * The row of a table that the keyboard acts on, by its place; -1 before there is one. It stays on
 * its row when others come and go around it, and on its place when the row itself goes.
 */
export function useTableCursor<Row>(rows: () => readonly Row[], rowKey: (row: Row) => RowKey) {
  const cursor = ref(-1)

  // Immediately: a key that removes rows from view moves the cursor in the same event.
  watch(
    rows,
    (now, before) => {
      if (before[cursor.value] === undefined) return
      const places = new Map(now.map((row, at) => [rowKey(row), at]))
      const next = before.slice(cursor.value).find((row) => places.has(rowKey(row)))
      cursor.value = next ? (places.get(rowKey(next)) ?? 0) : now.length - 1
    },
    { flush: 'sync' },
  )

  /** Answers whether the key is one that moves. */
  function move(key: string): boolean {
    const next = MOVES[key]?.(cursor.value, rows().length)
    if (next === undefined) return false
    cursor.value = Math.max(0, Math.min(next, rows().length - 1))
    return true
  }

  return { cursor, move }
}
