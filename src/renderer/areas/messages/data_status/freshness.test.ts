/*
 * Checks how data status sections become rows, tiles, groups and reminders. The fixtures come in
 * two forms, companies with only their worst colour and the sources of one company's shops with
 * stop dates, and most tests turn one of them into rows with `freshRows` first.
 */
import { expect, test } from 'vitest'
import { reminder } from '../records/testing'
import {
  dateText,
  freshRows,
  gapIn,
  groupedFresh,
  isPlaceHead,
  reminderOf,
  SHEET_COLUMNS,
  statusTiles,
  wantedFresh,
} from './freshness'
import type { FreshRow, Lights } from './freshness'

const TODAY = '2026-03-05'
/**
 * The cast lets tests pass null or incomplete data.
 */
const section = (data: unknown, more: object = {}) =>
  ({ state: 'ok', asOf: null, lastSuccessAt: null, message: '', data, ...more }) as Lights

const company = (companyName: string, worst: string) => ({
  companyId: companyName,
  companyName,
  worst,
  dataAsOf: '2026-03-04',
  runStatusText: '日跑完成',
})
const light = (
  shopCode: string,
  groupText: string,
  color: string,
  stopDate: string | null = null,
) => ({
  shopCode,
  shopName: `${shopCode} 店`,
  group: groupText,
  groupText,
  color,
  stopDate,
  note: '',
})
const overview = section({
  mode: 'all',
  companies: [company('素岩', 'red'), company('墨棠', 'green')],
})
const shops = section({
  mode: 'company',
  run: { dataAsOf: '2026-03-04' },
  lights: [
    light('a', '订单', 'red', '2026-03-01'),
    light('a', '推广', 'yellow', '2026-03-03'),
    light('b', '订单', 'green'),
  ],
})

/**
 * Joins the parts of each tile with spaces and drops undefined ones. An empty value is kept, so it
 * shows up as two spaces in a row.
 */
const figures = (all: readonly FreshRow[], more: object = {}) =>
  statusTiles({ all, rows: all, reminders: [], facet: 'all', remindersGap: null, ...more }).map(
    ({ label, value, note }) => [label, value, note].filter((part) => part !== undefined).join(' '),
  )

test('a company whose data have stopped has no stop date, so the duration is shown as missing', () => {
  const all = freshRows(overview, '', TODAY)
  expect(all.map((row) => [row.days, dateText(row)])).toEqual([
    [null, '停更：日期缺数'],
    [0, '到数：2026-03-04'],
  ])
  // The red company counts as stopped even without a date, but the longest duration can't be
  // given.
  expect(figures(all).slice(0, 3)).toEqual(['停更公司 1', '涉及公司 1', '最久已停  停更日期不完整'])
  expect(groupedFresh(all).some(isPlaceHead)).toBe(false)
  const [row] = all
  expect(row && SHEET_COLUMNS.map(([, cell]) => cell(row))).toContain('停更日期缺数')
})

test('data sources are grouped by shop, and only stopped ones are counted', () => {
  const all = freshRows(shops, '', TODAY)
  // Days run from the stop date to `TODAY`: 1 March to 5 March is 4. The yellow source is 2 days
  // behind and yet isn't counted as stopped below.
  expect(all.map(({ days }) => days)).toEqual([4, 2, 0])
  expect(figures(all).slice(0, 3)).toEqual(['停更数据源 1', '涉及公司 1', '最久已停 4'])
  expect(groupedFresh(all).map((row) => (isPlaceHead(row) ? row.stopped : row.source))).toEqual([
    1,
    '订单',
    '推广',
    0,
    '订单',
  ])
  expect(freshRows(shops, 'b', TODAY)).toHaveLength(1)
  // The filter takes a shop's name as well, and spaces around the keyword are ignored.
  expect(wantedFresh(all, { facet: 'company-name:a 店', keyword: ' 推 ' })).toHaveLength(1)
})

test('a data source gets the unread reminder that names the source and its shop', () => {
  const all = freshRows(shops, '', TODAY)
  const about = (id: number, shop_code: string, title: string, more: object = {}) =>
    reminder(id, { category: 'data_missing', shop_code, title, ...more })
  const reminders = [
    about(1, 'a', '昨天的订单没采到', { read_at: '2026-03-04' }),
    about(2, 'a', '订单停在 3 天前'),
    about(3, 'b', '推广停了'),
  ]
  // Reminder 1 names the right source but has been read, so reminder 2 is chosen. Reminder 3 fits
  // neither remaining row: it is about another shop than the second and another source than the
  // third.
  expect(all.map((row) => reminderOf(row, reminders)?.id)).toEqual([2, undefined, undefined])
  const unread = (facet: string) => figures(all, { reminders, facet }).at(-1)
  // Reminder 3 is counted although no row shows it, because the tile goes by shop and unread state
  // only.
  expect([unread('all'), unread('company-name:b 店')]).toEqual([
    '未读 2 2 条缺数提醒',
    '未读 1 1 条缺数提醒',
  ])
  expect(figures(all, { remindersGap: '缺数提醒未取到' }).at(-1)).toBe('未读  缺数提醒未取到')
})

test('an empty data status list gives its reason: no permission, a failure or no data', () => {
  // The last section has companies and still gets a text: `gapIn` doesn't look at whether rows
  // exist, so it only makes sense for an empty list.
  const texts = [
    section(null, { state: 'hidden' }),
    section(null, { state: 'unavailable', message: '维护中' }),
    section(null),
    overview,
  ].map(gapIn)
  expect(texts).toEqual([
    '当前身份无权查看或功能尚未开放',
    '维护中',
    '后台没有返回数据状态明细',
    '当前范围没有数据源记录',
  ])
})
