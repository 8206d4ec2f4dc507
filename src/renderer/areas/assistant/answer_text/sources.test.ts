/*
 * Feeds small answers through the code that derives sources, cell tones and inline tokens, and
 * compares the results with literal values. Source rows come from a fresh reader, which takes
 * blocks first and then references in the text. Figures and links pass through inlineParts and
 * then tokensOf, as tones depend on the parts before a figure.
 */
import { expect, test } from 'vitest'
import { blockOf } from '../answer/answer_events'
import { tableCellTone } from './cell_tone'
import { inlineParts } from './inline_parts'
import { tokensOf } from './inline_tokens'
import { createSourceReader } from './sources'

test('each source of an answer is listed once, except those cited only in a table of its text', () => {
  // The row without an ID is dropped, E-2 has no other text and so borrows the first row's line
  // "甲", and of the two K-1 tables the first wins.
  const blocks = [
    {
      ref: 'T1',
      title: '停单客户',
      columns: ['编号', '客户'],
      rows: [
        ['E-1', '甲'],
        ['', '乙'],
        ['E-2', ''],
      ],
    },
    { ref: 'K-1', title: '关键数', columns: ['指标', '数'], rows: [['利润', '3']] },
    { ref: 'K-1', title: '又一张', columns: [], rows: [] },
    { kind: 'chart', ref: 'C-1', title: '走势', chart: { labels: ['1', '2', '3', '4', '5'] } },
  ].map((block) => blockOf({ kind: 'table', ...block }))
  // K-SHOP is a reference that can't be opened, and a table block has no `parts` to search, so
  // neither K-SHOP nor E-21 is listed.
  const text = '少了 [E-20]，也 [E-20] 与 [K-SHOP]。\n\n| 甲 |\n| [E-21] |\n\n- 见 [E-22]'
  const rows = createSourceReader()({ blocks: blocks.filter((block) => block !== null), text })
  expect(rows.map(({ ref, title, line }) => [ref, title, line])).toEqual([
    ['E-1', '停单客户', '甲'],
    ['E-2', '停单客户', '甲'],
    ['K-1', '关键数', '利润 · 3'],
    ['C-1', '走势', '数据图 · 1 / 2 / 3 / 4 …'],
    ['E-20', '回答正文引用', '正文里这个数字的取数依据'],
    ['E-22', '回答正文引用', '正文里这个数字的取数依据'],
  ])
})

test.each([
  ['+3.2%', 'higher_better', 'good'],
  ['−1.5 个百分点', 'higher_better', 'bad'],
  ['-1,200', 'lower_better', 'good'],
  ['0%', 'higher_better', null],
  ['约 3%', 'higher_better', null],
  ['3', null, null],
] as const)(
  'a change of "%s" in a column with the direction %s is rated %s',
  (cell, direction, tone) => {
    expect(tableCellTone(cell, { direction, valueKind: 'change' })).toBe(tone)
    expect(tableCellTone(cell, { direction, valueKind: 'level' })).toBeNull()
  },
)

test.each([
  ['销售额下降了 12%，利润增长 3%', '12%:bad', '3%:good'],
  ['上涨后又下降 5%', '5%:null'],
  ['比上周减少 ¥22,420（−26.6%）。共 12 单', '¥22,420:bad', '−26.6%:bad', '12 单:null'],
  ['退货率下降 3%，推广费增加 ¥80', '3%:null', '¥80:null'],
  ['3-5 天', '3:null', '5 天:null'],
])('the figures in "%s" are rated by the words before them', (text, ...figures) => {
  const tokens = tokensOf(inlineParts(text))
  expect(
    tokens.flatMap((token) => (token.kind === 'num' ? `${token.text}:${token.tone}` : [])),
  ).toEqual(figures)
  // Signs move from the text into the figure, as in "−26.6%", so joining the tokens must give the
  // input back without a lost or doubled character.
  expect(tokens.map((token) => token.text).join('')).toBe(text)
})

test('only web addresses become links, not javascript: URLs', () => {
  const tokens = tokensOf(inlineParts('看[第 3 单](https://a.cn/33)和[坏](javascript:alert(1))'))
  expect(tokens.filter(({ kind }) => kind === 'link')).toEqual([
    { kind: 'link', text: '第 3 单', url: 'https://a.cn/33' },
  ])
})
