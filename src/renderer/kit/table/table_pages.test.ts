/*
 * Checks how the shown page follows from the wanted page, the page size and the current row count.
 */
import { expect, test } from 'vitest'
import { shallowRef } from 'vue'
import { needPager, useTablePages } from './table_pages'

const count = (length: number) => Array.from({ length }, (_, at) => at)

test('if the open page has no rows left, the last page with rows is shown instead', () => {
  const rows = shallowRef(count(61))
  const pages = useTablePages(() => rows.value)
  pages.turnTo(4)
  expect(pages.shown).toEqual([60])
  rows.value = count(40)
  expect([pages.page, pages.shown[0]]).toEqual([2, 20])
  rows.value = []
  expect([pages.page, pages.shown]).toEqual([1, []])
  // The wanted page 4 was only limited while rows were missing, not overwritten, so it comes back
  // with them.
  rows.value = count(61)
  expect(pages.page).toBe(4)
})

test('changing the page size keeps the first row of the old page visible', () => {
  const pages = useTablePages(() => count(300))
  pages.turnTo(6)
  // Page 6 of 20 rows each starts at row 100, and floor(100 / 50) + 1 gives page 3.
  pages.resize(50)
  expect([pages.page, pages.shown.includes(100), pages.shown.length]).toEqual([3, true, 50])
})

test('the pager is shown from 21 rows on', () =>
  expect([20, 21].map((total) => needPager({ total }))).toEqual([false, true]))
