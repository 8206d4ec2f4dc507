import { ref, watch } from 'vue'
import type { RowKey } from './table_ticks'

const PAGE = 10

/** The next position of the cursor for each key; `move` limits it to the existing rows. */
const MOVES: Readonly<Record<string, (at: number, count: number) => number>> = Object.freeze({
  ArrowDown: (at) => at + 1,
  ArrowUp: (at) => at - 1,
  PageDown: (at) => at + PAGE,
  PageUp: (at) => at - PAGE,
  Home: () => 0,
  End: (_, count) => count - 1,
})

/**
 * The keyboard cursor of a table: the index of the active row, or -1 if there is none yet. It
 * follows its row when the list changes. If the row is removed, the cursor moves to the next one.
 */
export function useTableCursor<Row>(rows: () => readonly Row[], rowKey: (row: Row) => RowKey) {
  const cursor = ref(-1)

  // Synchronous: a key press can change the rows, and `move` runs in the same event.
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

  /** Moves the cursor. Returns false for keys that don't move it. */
  function move(key: string): boolean {
    const next = MOVES[key]?.(cursor.value, rows().length)
    if (next === undefined) return false
    cursor.value = Math.max(0, Math.min(next, rows().length - 1))
    return true
  }

  return { cursor, move }
}
