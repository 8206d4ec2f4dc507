/*
 * Checks the order and the headings of the rows in the table and card layouts. Raw rows and lists
 * pass through the real readers to become entries, which are grouped, given headings or sorted,
 * and the result is reduced to a short outline for comparison. The tests share no state, as the
 * heading test creates its own key function.
 */
import { expect, test } from 'vitest'
import { sortEntries } from './row_order'
import { entryOf } from './rows_load'
import { cardTable, createHeadingKeys, groupedTable, groupedTaskEntries } from './table_entries'
import type { TableEntry } from './table_entries'
import { rawList, rawRow } from './testing'
import { themeListOf } from './theme_lists/theme_list'
import type { ThemeList } from './theme_lists/theme_list'
import { themeRowOf } from './theme_lists/theme_row'
import type { ThemeRow } from './theme_lists/theme_row'

/**
 * Lists above 8 belong to another company, so the same `groupKey` there gives a different
 * `entity`.
 */
const entry = (id: number, groupKey: string | null, list = 1, more = {}) =>
  entryOf(
    themeRowOf(rawRow(id, { group_key: groupKey, ...more })) as ThemeRow,
    themeListOf(rawList(list, { company_id: list > 8 ? 'SH01' : 'SH03' })) as ThemeList,
  )

const outline = (entries: readonly TableEntry[]) =>
  entries.map((each) => {
    if (each.kind === 'list') {
      const { label = '', note = '' } = each.entity ?? {}
      return `${label}${note}#${each.list.id}`
    }
    return each.kind === 'row' ? each.key : 'pager'
  })

test('two or more rows of one customer are grouped at the position of the first', () => {
  // Row 3 moves up behind row 1. Row 5 has the same customer key but another company, so it stays
  // outside the group, and the lone item row 4 shares a heading with row 2.
  const entries = groupedTaskEntries([
    entry(1, 'customer:c1'),
    entry(2, null),
    entry(3, 'customer:c1', 2),
    entry(4, 'item:i1'),
    entry(5, 'customer:c1', 9),
  ])
  expect(outline(groupedTable(entries, entries))).toEqual([
    '同一客户 2 件按已载入行#1',
    1,
    '#2',
    3,
    '#1',
    2,
    4,
    '#9',
    5,
  ])
  // Only row 3 is on this page, yet the count of 2 comes from all the rows.
  expect(outline(groupedTable(entries, entries.slice(1, 2)))).toEqual([
    '同一客户 2 件按已载入行，本页 1 件#2',
    3,
  ])
})

test('headings keep their keys when rows or whole groups are removed', () => {
  const entries = [entry(1, null), entry(2, null), entry(3, null, 2), entry(4, null)]
  const withStableKeys = createHeadingKeys()
  const headingKeys = (rows: typeof entries) =>
    withStableKeys(groupedTable(rows, rows)).flatMap(({ kind, key }) =>
      kind === 'list' ? [key] : [],
    )
  const keys = headingKeys(entries)
  expect(new Set(keys).size).toBe(3)
  // Without row 1, the first heading is still recognised by row 2.
  expect(headingKeys(entries.slice(1))).toEqual(keys)
  expect(headingKeys(entries.slice(2))).toEqual(keys.slice(1))
})

test('a card shows the first five rows of its list until it is expanded', () => {
  const entries = Array.from({ length: 30 }, (_, at) => entry(at + 1, null, at === 0 ? 2 : 1))
  expect(outline(cardTable(entries, () => undefined))).toEqual(['#2', 1, '#1', 2, 3, 4, 5, 6])
  const rest = entries.slice(1)
  const pages = {
    page: 1,
    size: 20,
    total: rest.length,
    shown: rest.slice(0, 20),
    turnTo: () => undefined,
    resize: () => undefined,
  }
  const opened = outline(cardTable(entries, (list) => (list === 1 ? pages : undefined)))
  // Two headings, row 1, the 20 rows of the first page and the pager make 24.
  expect([opened.length, opened.at(-1)]).toEqual([24, 'pager'])
})

test('the table sorts rows by tier first, while cards put overdue and recurring rows first', () => {
  const entries = [
    entry(1, null, 1, { tier: 'info', sort_score: 9 }),
    entry(2, null, 1, { tier: 'must', sort_score: 1 }),
    entry(3, null, 1, { tier: 'must', overdue: true }),
    entry(4, null, 1, { change_marker: 'recur', sort_score: 0 }),
  ]
  const order = (isCompact: boolean) => sortEntries(entries, isCompact).map(({ row }) => row.id)
  // In the cards, rows 4 and 3 stand out and come first; rows 1 and 2 follow by score, 9 before 1.
  expect([order(false), order(true)]).toEqual([
    [3, 2, 4, 1],
    [4, 3, 1, 2],
  ])
})
