/*
 * Checks the path from an answer to a sheet, its clipboard text and file name, and the day wording
 * of `stampOf`.
 */
import { expect, test } from 'vitest'
import { newV2Answer } from '../answer/ai_answer'
import { blockOf } from '../answer/answer_events'
import { stampOf } from './stamps'
import { answerCsv, csvFileName, tableToTsv } from './table_files'

test('an answer is exported as its first table, or line by line if it has none', () => {
  const answer = { ...newV2Answer(0), text: ' 甲\r\n\n乙 ' }
  expect(answerCsv(answer)).toEqual({ title: 'AI回答', columns: ['内容'], rows: [['甲'], ['乙']] })
  // The first entry has no columns, so the second must be the table exported.
  const blocks = [
    {},
    { columns: ['店铺'], rows: [['甲\t店'], ['乙\r\n店'], ['=A1'], ['-5'], ['""=A1"']] },
  ].map((more) => blockOf({ kind: 'table', ref: 'T1', title: '少赚 / 多花', ...more }))
  const sheet = answerCsv({ ...answer, blocks: blocks.filter((block) => block !== null) })
  // Tabs and line breaks inside cells become spaces; formulas get an apostrophe, while -5 stays a
  // number.
  expect(tableToTsv(sheet)).toBe('店铺\n甲 店\n乙 店\n\'=A1\n-5\n\'""=A1"')
  expect(csvFileName(sheet.title, '2026-03-02')).toBe('少赚_多花_2026-03-02.csv')
  expect(csvFileName(' ', '2026-03-02')).toBe('数据表_2026-03-02.csv')
})

test.each([
  ['2026-03-02T00:10:00', '今天 00:10'],
  ['2026-03-01T23:50:00', '昨天 23:50'],
  ['2026-02-27T08:00:00', '2026-02-27'],
  ['invalid', ''],
])('at 00:20 on 2026-03-02, the time %s is shown as "%s"', (at, stamp) => {
  // Neither time names a zone, so both are local and the result holds anywhere.
  expect(stampOf(at, new Date('2026-03-02T00:20:00').getTime())).toBe(stamp)
})
