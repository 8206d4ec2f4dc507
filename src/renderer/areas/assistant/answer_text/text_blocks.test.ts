/*
 * Checks the parser at three levels: single table rows, inline parts, and whole texts split into
 * blocks. Blocks are reduced to one line each by `short`, so that expectations stay readable. The
 * streaming tests compare every prefix of a report with the blocks of the finished text, and check
 * which block objects are reused.
 */
import { expect, test } from 'vitest'
import { inlineParts, plainText } from './inline_parts'
import { blocksOf, createTextReader } from './streaming_text'
import type { AnswerBlock } from './streaming_text'
import { answerBlocks, tableRowOf } from './text_blocks'

/** A block as one line: its kind, its options and its text. */
function short(block: AnswerBlock): string {
  switch (block.kind) {
    case 'heading':
      return `h${block.level}${block.bold ? 'b' : ''} ${plainText(block.parts)}`
    case 'list':
      return `${block.nested ? '>' : ''}${block.ordered ? `ol${block.start}` : 'ul'} ${block.items.map(plainText).join('/')}`
    case 'table':
      return `table ${[block.head, ...block.rows].map((row) => row.map(plainText).join(',')).join('/')}`
    case 'unverifiedNote':
      return `unverified ${block.count}`
    case 'rule':
      return 'rule'
    case 'code':
      return `code ${block.lang}:${block.code}`
    case 'para':
      return `${block.key ? 'key' : 'p'} ${plainText(block.parts)}`
    default:
      return `${block.kind} ${plainText(block.parts)}`
  }
}

// Several rows sit just past a limit: seven "#" make no heading, 30 characters after "一、" are one
// too many, a bracket title holds at most 16, and a list number has at most two digits, so "123.
// 丁" stays a paragraph.
test.each<[text: string, ...blocks: string[]]>([
  [' \n\r\n'],
  ['#### 小结\n#小结\n####### x', 'h3 小结', 'p #小结\n####### x'],
  ['**下一步**：\n**注：看利润**', 'h3b 下一步', 'h3b 注：看利润'],
  ['## **利润**\n## **甲** 和 **乙**', 'h2 利润', 'h2 甲 和 乙'],
  [`一、整体情况\n一、${'长'.repeat(30)}`, 'h3 一、整体情况', `p 一、${'长'.repeat(30)}`],
  ['先看利润\n二、下一步', 'p 先看利润\n二、下一步'],
  ['【结论】先看利润', 'h3 结论', 'p 先看利润'],
  [`【${'长'.repeat(17)}】`, `p 【${'长'.repeat(17)}】`],
  ['本周销售下降。- 客单价下降', 'p 本周销售下降。', 'ul 客单价下降'],
  ['共 3 项：1、A', 'p 共 3 项：', 'ol1 A'],
  ['如下：| 项 | 数 |\n|---|:-:|\n| 利润 | 12 |（未核实）', 'p 如下：', 'table 项,数/利润,12'],
  ['| 项 |\n| 利润 |（表中 2 个数未核实）', 'table 项/利润', 'unverified 2'],
  ['| 项 |\n表中 2 个数未核实', 'table 项', 'unverified 2'],
  ['|--|--|\n后面', 'p 后面'],
  ['- 甲\n\n- 乙\n2. 丙\n123. 丁', 'ul 甲', 'ul 乙', 'ol2 丙', 'p 123. 丁'],
  ['1. 甲\n   - 子\n\n2. 乙', 'ol1 甲', '>ul 子', 'ol2 乙'],
  [
    '> 甲\n>乙\n丙\n---\n*注：丁\n综上，戊',
    'quote 甲\n乙',
    'p 丙',
    'rule',
    'note 注：丁',
    'key 综上，戊',
  ],
  ['如下：\n```sql\n- a\n\n# b\n```\n后面', 'p 如下：', 'code sql:- a\n\n# b', 'p 后面'],
  ['用 ```a``` 查\n后面', 'p 用 ```a``` 查\n后面'],
  ['```\n还在写', 'code :还在写'],
])('the text %j is split into headings, lists, tables and other blocks', (text, ...blocks) => {
  expect(blocksOf(text).map(short)).toEqual(blocks)
})

// Digits count as a figure unless a letter, digit, "_" or "." precedes them. So "A1.2" stays text,
// while 1024 in the lowercase "[e-1024]", which is no reference, follows a "-" and becomes a
// figure.
test.each([
  ['减少 1,234.5万元（未核实）', 'text:减少 ', 'num:1,234.5万元', 'unverified:'],
  ['2024-05-01 到 A1.2', 'text:2024-05-01 到 A1.2'],
  [
    '**12%**[E-1024][K-SHOP-01][e-1024]',
    'strong:12%',
    'cite:[E-1024]',
    'cite:[K-SHOP-01]',
    'text:[e-',
    'num:1024',
    'text:]',
  ],
  ['看[第 3 单](https://a.cn/o/33?x=4)', 'text:看[第 3 单](https://a.cn/o/33?x=4)'],
])('the text "%s" is split into figures, references and other parts', (text, ...parts) => {
  expect(inlineParts(text).map((part) => `${part.kind}:${part.text}`)).toEqual(parts)
})

test('a table row needs a "|" at both ends, and only a remark may follow', () => {
  // A lone "|" would be both ends of the row at once. In the third line "丙" stands between the
  // last "|" and the remark, so the line isn't a row.
  expect(['|', '| 甲 | 乙', '| 甲 | 乙 | 丙（未核实）'].map(tableRowOf)).toEqual([null, null, null])
  expect(tableRowOf(' | 甲 |（未核实） ')).toEqual({ text: '| 甲 |', unverified: true, note: null })
})

/**
 * The blank line inside the code block matters: while the fence is open, the text may only be
 * settled up to the start of the fence.
 */
const REPORT = `本周扣推广后利润 **¥61,840**，比上周减少 ¥22,420（-26.6%）。一半是三个老客户没有下单。

## 利润少在哪里
1. 三个老客户没有下单，毛利减少 ¥11,300。[E-2031]
2. 推广费多花 ¥7,480，见[计划 3](https://a.cn/plan/3)。

**先做哪几件事**
- 今天联系**合肥鑫源**，问清是缺货
- 日预算降到 ¥300

| 客户 | 少赚 |
|---|---|
| 合肥鑫源 | ¥5,180 |
| 南昌晨光 | ¥3,870 |

\`\`\`sql
select 1

\`\`\`
说明：按付款时间算。`

test('while a text grows, blocks that are already shown never change their kind or lose text', () => {
  const read = createTextReader()
  const end = blocksOf(REPORT).map(short)
  let before: readonly AnswerBlock[] = []
  for (let length = 1; length <= REPORT.length; length += 1) {
    // The reader reuses its array, so without this copy `before` would be the same array as the
    // next result and the comparisons below would prove nothing.
    const blocks = [...read(REPORT.slice(0, length), true)]
    blocks.forEach((block, at) => {
      // The short form begins with the kind, so a prefix match rules out a changed kind as well as
      // text that is later withdrawn. A surplus block fails too, as `end[at]` is undefined.
      expect(end[at]?.startsWith(short(block)), `${short(block)} of ${end[at]}`).toBe(true)
    })
    expect(blocks.length).toBeGreaterThanOrEqual(before.length)
    before = blocks
  }
  const last = read(REPORT, false)
  expect(last.map(short)).toEqual(end)
  // Only the last block is a new object, so no other block is rendered again.
  expect(last.filter((block, at) => block !== before[at])).toHaveLength(1)
})

test('an incomplete table row is hidden while the text grows, and shown as text at the end', () => {
  expect(answerBlocks('好\n| 甲 | 乙', true).map(short)).toEqual(['p 好'])
  // Once the text is complete, a line without a closing "|" is no table row and doesn't end the
  // paragraph, so it joins "好".
  expect(answerBlocks('好\n| 甲 | 乙', false).map(short)).toEqual(['p 好\n| 甲 | 乙'])
})
