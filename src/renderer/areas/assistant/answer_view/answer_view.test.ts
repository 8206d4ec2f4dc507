/*
 * Checks the logic behind an answer's view without mounting a component. Most inputs take the path
 * of real content: text goes through `blocksOf`, tables through `blockOf`, and the complete sample
 * through the reducer of answer events. The results are then compared as plain data, such as block
 * kinds, cell texts or chart options. The last two tests cover behaviour over time, with a fake
 * rating service and with animation frames that are run by hand.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, shallowRef } from 'vue'
import { newV2Answer } from '../answer/ai_answer'
import type { V2Answer } from '../answer/ai_answer'
import { blockOf } from '../answer/answer_events'
import { plainText } from '../answer_text/inline_parts'
import { clipboardText, withoutMarkup } from '../answer_text/plain_text'
import { blocksOf } from '../answer_text/streaming_text'
import { costLine, lacksOf, pageOf, stepsOf, toolPhrase, toolsOf } from './answer_parts'
import { chartViewOf } from './blocks/chart_view'
import { dataTable, textTable } from './blocks/table_view'
import { answerFiguresOf } from './key_figures'
import { createRating } from './rating'
import { sampleAnswer } from './samples'
import { useThrottledAnswer } from './use_throttled_answer'

// The streaming test replaces global frame functions, which must not leak into other tests.
afterEach(() => vi.unstubAllGlobals())

/**
 * Builds a table as the service sends it, hence raw names such as `column_meta`. It throws if
 * `blockOf` rejects the data, so the tests needn't handle a missing block.
 */
const tableOf = (more: object) => {
  const block = blockOf({ kind: 'table', ref: 'K-1', ...more })
  if (!block) throw new Error('no table')
  return block
}

// The third column lists the kinds of the blocks that remain. A conclusion heading disappears
// together with its paragraph, while an ordinary heading such as 一月 stays. A list alone yields no
// conclusion and loses nothing.
test.each([
  ['【结论】先看利润\n\n- 甲', '先看利润', ['list']],
  ['**核心结论**：\n利润下降\n\n后面', '利润下降', ['para']],
  ['**利润下降**\n\n后面', '利润下降', ['para']],
  ['## 一月\n先看利润', '先看利润', ['heading']],
  ['- 甲', null, ['list']],
])('the text %j has the conclusion %j', (text, conclusion, rest) => {
  const page = pageOf(blocksOf(text))
  expect(page.lead && plainText(page.lead)).toBe(conclusion)
  expect(page.rest.map(({ block }) => block.kind)).toEqual(rest)
})

test('an answer lists which parts it lacks, and nothing if it is complete', () => {
  const subjects = (text: string, answer: Pick<V2Answer, 'blocks'>) =>
    lacksOf(pageOf(blocksOf(text)), answer).map(({ subject }) => subject)
  const complete = sampleAnswer('全都有')
  expect(subjects(complete.text, complete)).toEqual([])
  // A lone heading is neither conclusion, list, chart nor table, so all four entries are listed.
  expect(subjects('## 只有标题', { blocks: [] })).toHaveLength(4)
})

test('key figures are copied from the table, and null if they are missing there', () => {
  const rows = [
    ['付款订单数（含退款）', '1,926'],
    ['扣推广后利润（不含运费）', '¥61,840'],
    ['发货金额', '暂未提供'],
  ]
  const table = tableOf({ title: '关键指标', columns: ['指标', '本周'], rows })
  const source = 'K-1'
  // The order is that of the wanted figures, not of the rows. The profit keeps its fixed label
  // although the row says 不含运费, while the orders take over the name of their row.
  expect(answerFiguresOf([table], true)).toEqual([
    { label: '扣推广后利润（发货口径）', value: '¥61,840', source },
    { label: '付款订单数（含退款）', value: '1,926', source },
    { label: '发货金额', value: null, source },
  ])
  // Without a table the labels are the defaults, and without `financial` the third figure is 新增代发
  // instead of the profit.
  expect(answerFiguresOf([], false).map(({ label, value }) => [label, value])).toEqual([
    ['发货订单', null],
    ['发货金额', null],
    ['新增代发（拆分缺数）', null],
  ])
})

test('a data table shows the shop below the first cell, and the source of each row', () => {
  const table = dataTable(
    tableOf({
      columns: ['编号', '客户', '门店', '变化', ''],
      rows: [
        ['E-1', '甲', '', '-3.456', '—'],
        ['', '乙', '一店', '2%'],
      ],
      column_meta: [null, null, null, { direction: 'lower_better', value_kind: 'change' }],
    }),
  )
  // 编号 and 门店 get no columns of their own: one provides the source ID, the other the second line
  // of the first cell.
  expect(table.columns.map(({ title, numeric }) => [title, numeric])).toEqual([
    ['客户', false],
    ['变化', true],
    ['', false],
  ])
  // The change is rounded for display, and a decrease counts as good because the column is
  // `lower_better`. An empty shop and a dash are both shown as missing.
  expect(table.cellsOf(0)).toEqual([
    { text: '甲', below: '店铺缺数', tone: null },
    { text: '-3.46', tone: 'good' },
    { text: '缺数', tone: 'missing' },
  ])
  // The second row has an empty ID and doesn't fall back to K-1, the ID of the table, because the
  // table has an ID column.
  expect([0, 1].map((row) => table.refOf?.(row))).toEqual(['E-1', ''])
  // The sheet for copying and exporting keeps the columns that are hidden on screen.
  expect(table.sheet.columns).toHaveLength(5)
})

test('a table in the text keeps its column widths while rows are added', () => {
  const read = (text: string) => {
    const [block] = blocksOf(text)
    if (block?.kind !== 'table') throw new Error('no table')
    return textTable(block)
  }
  const text = '| 计划 | 花费 |\n|--|--|\n| 甲 | ¥5,900 |'
  // The added name is far wider than the first row, so the widths would change if later rows
  // counted. Its dash is a missing value and leaves the second column numeric.
  const longer = read(`${text}\n| 一个名字很长的计划 | — |`)
  expect(longer.columns).toEqual(read(text).columns)
  expect(longer.columns[1]?.numeric).toBe(true)
})

test('a tool call is described as a query, as reading a file, or as calling a tool', () => {
  // The labels cover a call with an argument, a failed one, one that matches no known verb, and a
  // thinking step, which must not appear among the tools.
  const labels = ['正在查付款订单：素岩…', '已读取规程，没成功', '发消息', '想一想']
  const steps = labels.map(
    (label, at) =>
      ({ id: at === 3 ? 'think2' : `s${at}`, label, status: 'done', ms: 0, detail: null }) as const,
  )
  expect(toolsOf(steps).map(toolPhrase)).toEqual([
    '正在查询数据库：素岩…',
    '正在读取文件…',
    '正在调用工具…',
  ])
})

// Only the live answer keeps its running step. Otherwise a step would seem to run forever after
// the answer has ended.
test.each([
  ['stopped', false, 'pending'],
  ['failed', false, 'pending'],
  ['done', false, 'done'],
  ['streaming', true, 'running'],
] as const)(
  'in an answer that is %s (live: %s), a running step is shown as %s',
  (status, running, shown) => {
    const step = {
      id: 'query',
      label: '查付款订单',
      status: 'running',
      ms: 0,
      detail: null,
    } as const
    const answer = { ...newV2Answer(0), status, steps: [step] }
    expect(stepsOf(answer, running)).toEqual([{ ...step, status: shown }])
  },
)

// Comparisons such as A<B must survive the removal of tags. A link keeps its address after its
// text, table cells are separated by tabs, and a line break within a cell becomes a space so that
// the row stays on one line.
test.each([
  ['若 A<B 则涨，C>D 则跌', '若 A<B 则涨，C>D 则跌'],
  ['甲<br/>乙<BR>丙', '甲\n乙\n丙'],
  ['<b>重</b> <a href="x" target=_blank>看</a>', '重 看'],
  [
    '**少了 12 单**（未核实）[E-1024]\n\n### 先做\n1. 停掉**甲**\n2. 看[明细](https://fenxi.example/1)\n- 乙',
    '少了 12 单（未核实）[E-1024]\n\n先做\n1. 停掉甲\n2. 看明细 https://fenxi.example/1\n· 乙',
  ],
  ['| 店铺 | 付款 |\n|---|---:|\n| **甲**<br>店 | 5 |\n\n---\n好', '店铺\t付款\n甲 店\t5\n\n好'],
])('the plain text of %j is %j', (text, copy) => {
  expect(withoutMarkup(text)).toBe(copy)
})

// A spreadsheet could run a pasted cell that starts with = or -, so `clipboardText` puts an
// apostrophe before it. `withoutMarkup` leaves such cells alone.
test('a copied table keeps its empty first cell, and its formulas are escaped', () => {
  const text = '| | 付款 |\n|--|--|\n| =1+1 | -￥1,200 |'
  expect(withoutMarkup(text)).toBe('\t付款\n=1+1\t-￥1,200')
  expect(clipboardText(text)).toBe("\t付款\n'=1+1\t'-￥1,200")
})

// A cost of 0 gives null for head office, so no line is shown. An unknown role is treated like an
// operator and learns only that the cost was recorded.
test('only head office and company managers see the cost of an answer', () => {
  expect([
    costLine(0.384, 'boss'),
    costLine(0, 'hq'),
    costLine(0.384, 'operator'),
    costLine(1, null),
  ]).toEqual(['问答服务费用约 0.38 元', null, '已记录', '已记录'])
})

test('a chart is drawn only with known series types, and HTML in its tooltip stays text', () => {
  const option = (type: string) => ({ option: { tooltip: { formatter: '<b>' }, series: { type } } })
  expect(chartViewOf(option('bar'))).toMatchObject({
    tooltip: { formatter: '<b>', renderMode: 'richText' },
    series: [{ type: 'bar', barMaxWidth: 22 }],
  })
  // An unknown type, missing series and a missing chart all give null, which is distinct from
  // 'crowded'.
  expect([chartViewOf(option('map')), chartViewOf({ option: {} }), chartViewOf(null)]).toEqual([
    null,
    null,
    null,
  ])
})

test('chart options that would freeze the window are removed, and too many values are refused', () => {
  const series = { data: { length: 1e9 } }
  // A time axis loses its interval settings but keeps `min`, whereas the axis below has names in
  // `data` and therefore loses `max` too.
  const xAxis = { type: 'time', maxInterval: 3_600_000, splitNumber: 9000, min: 0 }
  const yAxis = { data: ['甲'], max: 1e7, axisLabel: { interval: 0 } }
  expect(chartViewOf({ option: { xAxis, yAxis, series } })).toEqual({
    color: expect.any(Array),
    tooltip: expect.any(Object),
    xAxis: { type: 'time', min: 0 },
    yAxis: { data: ['甲'], axisLabel: { interval: 0 } },
    series: [{ data: {} }],
  })
  const labels = Array.from({ length: 3000 }, String)
  // The 3,000 labels and 3,000 values count together and exceed the limit of 5,000, though neither
  // would alone.
  expect(chartViewOf({ labels, series: [{ data: labels.map(Number) }] })).toBe('crowded')
  // Each pair of day and value is one point: 5 × 365 points and 5 series make 1,830. If both parts
  // of a pair counted as well, the total would be 5,480 and a year of daily data would be refused.
  const year = { type: 'line', data: labels.slice(0, 365).map((day) => [day, null]) }
  expect(chartViewOf({ option: { series: Array(5).fill(year) } })).toBeTypeOf('object')
})

test('a rating is sent only once, unless it failed', async () => {
  // The mock counts the current call already, so the first rating is refused and later ones are
  // accepted.
  const rate = vi.fn(async () => rate.mock.calls.length > 1)
  const { state, pick, submitDown } = createRating(rate)
  // This only opens the comment field; nothing is sent until `submitDown`.
  await pick('down')
  state.note = ' '
  await submitDown()
  expect(state).toMatchObject({ isSent: false, asksWhy: true })
  // The second call arrives while the first is busy and is dropped. The later `pick('up')` is
  // dropped because a rating has been sent, which leaves two calls in total.
  await Promise.all([submitDown(), submitDown()])
  await pick('up')
  expect(rate.mock.calls).toEqual([
    ['down', null],
    ['down', null],
  ])
  expect(state).toMatchObject({ isSent: true, asksWhy: false })
})

test('a streaming answer is rendered once per frame, and its end immediately', async () => {
  // Collects the requested frames instead of running them, so the test decides when one is drawn.
  const frames: (() => void)[] = []
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => frames.push(draw))
  vi.stubGlobal('cancelAnimationFrame', () => undefined)
  const answer = shallowRef(newV2Answer(0))
  // Owns the watchers that a component would otherwise own, so that they can be stopped at the
  // end.
  const scope = effectScope()
  const drawn = scope.run(
    () =>
      useThrottledAnswer(
        () => answer.value,
        () => true,
      ).drawn,
  )
  const arrive = async (more: Partial<V2Answer>) => {
    answer.value = { ...answer.value, ...more }
    await nextTick()
  }
  await arrive({ text: '甲' })
  await arrive({ text: '甲乙' })
  // Two changes have requested a single frame, and nothing is drawn before it runs.
  expect([frames.length, drawn?.value.text]).toEqual([1, ''])
  frames.pop()?.()
  expect(drawn?.value.text).toBe('甲乙')
  // No frame is run here: the final text must not wait for one.
  await arrive({ status: 'done', text: '甲乙丙' })
  expect(drawn?.value.text).toBe('甲乙丙')
  scope.stop()
})
