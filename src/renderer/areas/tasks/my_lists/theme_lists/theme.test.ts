/*
 * Checks how raw responses become theme lists, rows and pages, and how these are then filtered,
 * counted and formatted. The small builders produce valid raw records, and each test spreads in
 * the one field it is about. A bad required field is expected to reject the whole record, while
 * most bad optional fields fall back to null or a default.
 */
import { expect, test } from 'vitest'
import { themeCsvBytes } from '../../shared/csv_bytes'
import { latestDataDayLists, latestThemeLists, themeListsOf } from './theme_list'
import {
  inThemeBucket,
  themeColumnNames,
  themePageOf,
  themePendingTasks,
  themeRowOf,
  themeRowTitle,
  tierCountsOf,
} from './theme_row'
import type { ThemeRow } from './theme_row'
import { cellText, markText, sumFigures } from './theme_texts'

const list = (id: number, theme_key: string, data_day: string, more: object = {}) => ({
  id,
  company_id: 'SH01',
  theme_key,
  label: theme_key,
  data_day,
  ...more,
})

test('a malformed list invalidates the whole response, and only the latest list of each kind is used', () => {
  const lists = themeListsOf({
    items: [
      list(1, 'ship', '2026-03-01'),
      list(2, 'ship', '2026-03-02', {
        row_count: -1,
        unjudged_source: { source_systems: ['ERP', 1] },
      }),
      list(3, 'goods', '2026-03-01'),
      list(4, 'ship', '2026-03-02'),
    ],
  })
  // `row_count` is optional, so -1 becomes null without rejecting the list, and the number among
  // the source systems is dropped.
  expect(lists?.[1]).toMatchObject({ rowCount: null, unjudgedSource: ['ERP'] })
  const latest = latestThemeLists(lists ?? [])
  // List 2 replaces list 1 because its day is later; list 4 has the same day as list 2, so the
  // earlier entry stays. Replacing a Map entry keeps its position, which leaves `ship` before
  // `goods`.
  expect(latest.map(({ id }) => id)).toEqual([2, 3])
  expect(latestDataDayLists(latest).map(({ id }) => id)).toEqual([2])
  // The day is required and needs two-digit months and days, so this one list makes the response
  // null.
  expect(themeListsOf({ items: [list(1, 'ship', '2026-3-1')] })).toBeNull()
})

const task = (id: number, more: object = {}) => ({ id, status: 'open', ...more })
const ROW = {
  id: 7,
  business_key: 'row:7',
  columns: { 客户: '', 金额: 0, 毛利率: 0.2 },
  tasks: [task(1)],
  task_count: 1,
  owner_names: ['程小溪', 3],
}
const rowOf = (more: object = {}) => themeRowOf({ ...ROW, ...more })

test.each([
  ['a column value that is an array', { columns: { 客户: ['a'] } }],
  ['a task with the id 0', { tasks: [task(0)] }],
  ['an unknown section', { detail_sections: { more: '' } }],
  ['a score sent as a string', { sort_score: '9' }],
])('%s makes the row invalid', (_, more) => {
  expect(rowOf(more)).toBeNull()
})

test('missing or malformed optional fields of a row are ignored', () => {
  // The space in `customer:a b` fails the pattern for group keys, so the key becomes null but the
  // row stays valid.
  expect(
    rowOf({ group_key: 'customer:a b', detail_sections: null, tier: 'info', overdue: true }),
  ).toMatchObject({
    groupKey: null,
    sections: null,
    sortScore: null,
    overdue: false,
    tierLabel: '知会',
    ownerNames: ['程小溪'],
  })
  expect(rowOf({ group_key: 'item:9' })?.groupKey).toBe('item:9')
})

test('operators see no profit columns, and ended rows are not overdue', () => {
  const row = rowOf() as ThemeRow
  // The title is the first cell with content: the empty 客户 is skipped, but the number 0 counts.
  expect(themeRowTitle(row)).toBe('0')
  expect([themeColumnNames([row], 'ops'), themeColumnNames([row], 'boss').length]).toEqual([
    ['客户', '金额'],
    3,
  ])
  // Ended is tested before overdue, so a finished row falls into `done` whatever its `overdue`
  // flag says.
  const ended = rowOf({ tasks: [task(1, { status: 'done' })], overdue: true }) as ThemeRow
  expect([inThemeBucket(ended, 'done'), inThemeBucket(ended, 'overdue')]).toEqual([true, false])
})

test('pending tasks exclude duplicates, ended tasks and those awaiting confirmation', () => {
  const waiting = { requires_confirmation: true, batch_decision: 'pending' }
  const rows = [
    rowOf({ tasks: [task(1), task(2, waiting), task(3, { status: 'done' })] }),
    rowOf({ tasks: [task(1), task(4, { requires_confirmation: true })] }),
  ] as ThemeRow[]
  // Task 1 is in both rows but is returned once. Task 4 stays because it lacks the `pending`
  // decision; needing confirmation alone doesn't hold a task back.
  expect(themePendingTasks(rows).map(({ id }) => id)).toEqual([1, 4])
})

test('incomplete pages, tier counts, sums and CSV files are rejected', () => {
  const page = { items: [ROW], group_headers: [], total: 30, page: 1, page_size: 20, pages: 2 }
  // `group_header_count` is missing here; 0 would be valid, as the next line shows.
  expect(themePageOf(page)).toBeNull()
  expect(themePageOf({ ...page, group_header_count: 0 })).toMatchObject({ next: 2 })
  expect(tierCountsOf({ counts: { tier_counts: { must: 2, week: 0, info: 1 } } })?.must).toBe(2)
  expect(tierCountsOf({ tier_counts: { must: 2.5, week: 0, info: 1 } })).toBeNull()
  // An empty list gives null rather than 0, so missing figures can't pass for a real zero.
  expect([sumFigures([1, null]), sumFigures([1, 2]), sumFigures([])]).toEqual([null, 3, null])
  const bytes = new Uint8Array([0xef, 0xbb, 0xbf, 65])
  expect([themeCsvBytes(bytes), themeCsvBytes(bytes.slice(1)), themeCsvBytes('a')]).toEqual([
    bytes,
    null,
    null,
  ])
})

test('codes, numbers and change markers are formatted for display', () => {
  expect([cellText('dist_churn'), cellText(1234.5), cellText(''), cellText(false)]).toEqual([
    '客户跟进',
    '1,234.5',
    '缺数',
    '否',
  ])
  expect(
    [{ compactView: true }, { compactView: false }].map((row) => markText(row, 'new')),
  ).toEqual(['新', '新出现'])
})
