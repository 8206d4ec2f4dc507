import { expect, test } from 'vitest'
import { nextTick, shallowRef } from 'vue'
import { useTableCursor } from './table_cursor'

test('the keyboard cursor follows its row, or moves to a neighbour if the row is removed', async () => {
  const rows = shallowRef(['a', 'b', 'c', 'd'])
  const { cursor, move } = useTableCursor(
    () => rows.value,
    (row) => row,
  )
  const after = async (next: string[]) => {
    rows.value = next
    await nextTick()
    return rows.value[cursor.value]
  }
  move('ArrowDown')
  expect(move('ArrowDown')).toBe(true)
  expect(await after(['new', 'a', 'b', 'c', 'd'])).toBe('b')
  expect(await after(['new', 'a', 'c', 'd'])).toBe('c')
  move('End')
  expect(await after(['new', 'a', 'c'])).toBe('c')
  expect([move('PageUp'), cursor.value, move('x')]).toEqual([true, 0, false])
})
