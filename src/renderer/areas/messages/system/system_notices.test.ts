/*
 * Checks the tiles, names and side list of the system notices against five sample rows, which pass
 * through the real message parser.
 */
import { expect, test } from 'vitest'
import { reminder } from '../records/testing'
import { categoryName, categoryOptions, noticeTiles } from './system_notices'

const at = (id: number, time: string, category = 'misc') =>
  reminder(id, { created_at: time, category, audience: 'hq_system' })

/**
 * Midnight in Shanghai is 16:00 UTC, so the first four rows fall on 2 March, 1 March, 24 February
 * and 23 February. The fifth has no readable time.
 */
const rows = [
  at(1, '2026-03-01T16:10:00Z', 'maintenance'),
  at(2, '2026-03-01T15:59:00Z', 'brand_new'),
  at(3, '2026-02-23T16:00:00Z'),
  at(4, '2026-02-23T15:59:00Z'),
  at(5, 'lately'),
]
const shownRows = { rows, unread: 5, unreadMessages: 5 } as never

test('system notices of today and the past week are counted by Shanghai date', () => {
  const now = Date.parse('2026-03-02T09:00:00+08:00')
  const tiles = noticeTiles({
    messages: { failed: '' } as never,
    shown: shownRows,
    now,
    version: null,
  })
  // Today is 2 March, which only row 1 reaches; the week starts on 24 February and takes in rows 1
  // to 3.
  expect(tiles.map(({ value }) => value)).toEqual(['5', '1', '3', null])
})

test('a system notice of an unknown category is shown as 其他系统通知', () => {
  expect(rows.slice(0, 2).map(categoryName)).toEqual(['维护公告', '其他系统通知'])
  expect(categoryOptions(shownRows).map(({ value, label }) => [value, label])).toEqual([
    ['all', '全部通知'],
    ['category:maintenance', '维护公告'],
    ['category:brand_new', '其他系统通知'],
    ['category:misc', '其他系统通知'],
  ])
})
