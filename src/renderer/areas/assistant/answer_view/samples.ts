/** Sample answers for the gallery and for tests. */
import { newV2Answer } from '../answer/ai_answer'
import type { V2Answer } from '../answer/ai_answer'
import { reduceV2Answer } from '../answer/answer_events'

/**
 * The name and data of one event, in the form that `reduceV2Answer` takes.
 */
export type SampleEvent = readonly [event: string, data: unknown]

export const SAMPLE_QUESTION = '这周扣推广后利润为什么掉了？先做哪几件事'

/**
 * Combines the kinds of markup that an answer can contain: a marked conclusion, both kinds of
 * list, source references, a link, a table with a missing value, code, a quotation and an HTML
 * tag. Its references use the ID format of the table of customers in `FULL`.
 */
const TEXT = `【结论】本周扣推广后利润 ¥61,840，比上周减少 ¥22,420（−26.6%）。
一半是三个老客户没有下单，先把他们联系回来。

## 利润少在哪里
1. 三个老客户没有下单，毛利减少 ¥11,300。他们平均 12 天下一单，最近一次都在 19 天以前。[E-2031]
2. 推广费多花 ¥7,480，付款订单没有跟着多。「厨具批发冬季场」一个计划占了 ¥5,900。[E-2036]
3. 「双层玻璃保温杯」退货，毛利减少 ¥3,640（未核实），原因多是**杯盖漏水**。[E-2040]

## 先做哪几件事
- 今天联系合肥鑫源、南昌晨光、杭州悦邻，问清是缺货、价格还是换了供货商。
- 「厨具批发冬季场」先把日预算降到 ¥300，看三天再定，设置见[推广计划 33](https://example.com/plan/33)。
- 保温杯剩下的 214 件先停发，请仓库抽检杯盖。

| 计划 | 花费 | 付款订单 | 说明 |
|---|---:|---:|---|
| 厨具批发冬季场 | ¥5,900 | 41 | 比上周多花一倍，付款订单只多了 3 单 [E-2036] |
| 礼品定制年末场 | ¥1,240 | 38 | 正常 |
| 老客户回访 | ¥340 | — | 还没有数 |
表中 2 个数未核实

\`\`\`sql
select plan, sum(cost) from promotion
where day >= '2026-12-24' group by plan
\`\`\`

> 利润按发货口径算，不含还没发货的订单。

说明：推广费按计划归到店铺，<b>没有归到</b>的不算。
`

/**
 * Builds a finished step. `more` is spread last, so it can replace the defaults, such as `ms`.
 */
const step = (id: string, label: string, more: object = {}): SampleEvent => [
  'step',
  { id, label, status: 'done', ms: 320, ...more },
]

/**
 * Everything but the final event, which `SAMPLES` adds. The table of customers has gaps on
 * purpose: its fifth row lacks an ID, the sixth a shop and the seventh an amount. The text arrives
 * in pieces of up to 7 characters, so a piece can end in the middle of a mark or a reference, as
 * in a real stream.
 */
const FULL: readonly SampleEvent[] = [
  step('understand', '理解问题'),
  step('orders', '正在查付款订单：素岩 · 12-17 至 12-30', { detail: '1,926 张订单' }),
  step('costs', '正在查推广费用：3 家店 · 12-17 至 12-30', { ms: 1240 }),
  step('lost', '正在找停单的老客户：最近 60 天'),
  ['skill', { name: 'profit', title: '利润拆解' }],
  [
    'block',
    {
      kind: 'table',
      ref: 'K-1230',
      title: '关键数',
      columns: ['指标', '本周', '上周', '变化'],
      rows: [
        ['扣推广后利润（发货口径）', '¥61,840', '¥84,260', '−26.6%'],
        ['发货毛利', '¥83,300', '¥98,240', '−15.2%'],
        ['发货订单', '1,926', '2,104', '−8.5%'],
        ['发货金额', '¥486,300', '¥531,900', '−8.6%'],
      ],
      column_meta: [null, null, null, { direction: 'higher_better', value_kind: 'change' }],
    },
  ],
  [
    'block',
    {
      kind: 'chart',
      ref: 'C-1230',
      title: '近 14 天扣推广后利润（元）',
      chart: {
        type: 'bar',
        labels: Array.from({ length: 14 }, (_, at) => `12-${17 + at}`),
        series: [
          {
            name: '利润',
            data: [
              12400,
              11900,
              12300,
              11700,
              12600,
              11900,
              11800,
              null,
              9900,
              9300,
              8700,
              8200,
              7800,
              7300,
            ],
          },
        ],
      },
    },
  ],
  [
    'block',
    {
      kind: 'table',
      ref: 'E-2031',
      title: '停单的老客户',
      columns: ['编号', '客户', '店铺', '少赚毛利', '上次下单', '跟进状态', '建议动作'],
      rows: Array.from({ length: 9 }, (_, at) => [
        at === 4 ? '' : `E-${2031 + at}`,
        ['合肥鑫源批发部', '南昌晨光文具', '杭州悦邻便利连锁'][at % 3],
        at === 5 ? '' : '素岩厨具批发店',
        at === 6 ? '—' : `¥${(5180 - at * 310).toLocaleString('en')}`,
        `12-${10 + at}`,
        at % 3 === 2 ? '进行中' : '待联系',
        ['问保温餐盒是否还要补货', '报年前最后一批的到货日', '等对方采购周四回话'][at % 3],
      ]),
      note: '上次下单按付款时间；少赚毛利按各客户前 8 周的周均毛利算。',
    },
  ],
  ...(TEXT.match(/[^]{1,7}/g)?.map((text): SampleEvent => ['delta', { text }]) ?? []),
]
/**
 * Shared by several samples. 全都有 copies its data and adds the unverified numbers.
 */
const DONE: SampleEvent = [
  'done',
  { conversation_id: 7, message_id: 9, tier: 'eco', cost_yuan: 0.384 },
]

const SECTIONS = 40

/** 60,000 characters with 40 tables. */
const LONG = Array.from({ length: SECTIONS }, (_, at) => {
  // The amounts rise by 310 per row, from ¥0 to ¥5890.
  const rows = Array.from({ length: 20 }, (_row, row) => `| 客户 ${row} | ¥${row * 310} | 正常 |`)
  const points = Array.from(
    { length: 20 },
    (_point, point) =>
      `- 第 ${point} 点：毛利减少 ¥${point}，${'先问清是缺货还是价格。'.repeat(3)}`,
  )
  // The empty strings become blank lines, which separate the list from the table and the table
  // from the next heading.
  return [
    `## 第 ${at + 1} 家店`,
    ...points,
    '',
    '| 客户 | 少赚 | 说明 |',
    '|--|--|--|',
    ...rows,
    '',
  ].join('\n')
}).join('\n')

/**
 * Applies the events in order, each to the result of the one before, starting from a new answer.
 * Samples thus go through the same reducer as any other events given to it.
 */
const after = (events: readonly SampleEvent[]): V2Answer =>
  events.reduce((answer, [event, data]) => reduceV2Answer(answer, event, data), newV2Answer(0))

/**
 * Breaks off in the middle of a sentence, for the two samples that end early.
 */
const SHORT = '冬季场 7 天花了 ¥5,900，带来 41 单，扣掉推广费后每单亏 ¥12.4。分计划来看，保温杯'

/**
 * Each name stands for a state of the view. 断了 and 停止了 both end with an `error` event and differ
 * in `ended`, while 转后台 has no final event, as its answer is still to come. 没有内容 consists of the
 * final event alone. The events are kept rather than finished answers, so they can also be
 * replayed one at a time.
 */
export const SAMPLES: Readonly<Record<string, readonly SampleEvent[]>> = Object.freeze({
  全都有: [...FULL, ['done', { ...(DONE[1] as object), unverified: ['¥3,640', '214'] }]],
  断了: [
    step('costs', '正在查推广费用：3 家店'),
    ['delta', { text: SHORT }],
    ['error', { message: '数据服务暂时不可用，请稍后重试', ended: 'broken' }],
  ],
  反问: [
    ['delta', { text: '有两家店都叫「厨具批发」。' }],
    ['ask_user', { question: '你说的是哪一家？', options: ['素岩厨具批发店', '橙溪厨具批发店'] }],
    DONE,
  ],
  缺数据: [['gap', { missing: '退款原因' }], ['delta', { text: '退款原因还没有入库。' }], DONE],
  转后台: [
    ['delta', { text: '要查全年的订单。' }],
    ['background', {}],
  ],
  没有内容: [DONE],
  很长: [...(LONG.match(/[^]{1,12}/g) ?? []).map((text): SampleEvent => ['delta', { text }]), DONE],
  停止了: [
    ['delta', { text: SHORT }],
    ['error', { ended: 'stopped' }],
  ],
})

/**
 * Reduces the events anew on each call. An unknown name gives a new, empty answer instead of an
 * error, so a misspelt name shows up only in the result.
 */
export const sampleAnswer = (name: string) => after(SAMPLES[name] ?? [])
