/** Kinds of tasks that every company has. Their texts are templates for `createFiller`. */
import type { Asks, Tier, Todo } from '../todo'
import { OPEN_HISTORIES, UNSUBMITTED_HISTORIES } from './task_histories'
import type { TaskHistory } from './task_histories'

export interface TodoKind {
  readonly module: string
  readonly title: string
  readonly detail: string
  readonly source: Todo['source']
  readonly ai: boolean
  /** The priority tier; null to choose 必办 or 本周 at random. */
  readonly tier: Tier | null
  /**
   * Tasks of a kind share this one object, so it must not be changed for a single task.
   */
  readonly asks: Asks
  readonly confirmed: boolean
  /** Whether the task is about one customer. */
  readonly customer: boolean
  /** The result that people report. */
  readonly result: string
  /**
   * Must not be empty, as writeTodos picks by remainder. For the second kind (at 1) in the first
   * company (place 0), four people get the positions 1, 3, 5 and 7, which in a list of three are
   * the entries 1, 0, 2 and 1.
   */
  readonly histories: readonly TaskHistory[]
}

type Row = Pick<TodoKind, 'module' | 'title' | 'detail' | 'result'> & Partial<TodoKind>

/**
 * Kinds with `asks` default to histories without submitted work, since the samples report only a
 * note and some evidence, not the details asked for. The check is for presence, so even an empty
 * `asks` object counts. `row` is spread last, so a kind's own `histories` or `tier` wins over the
 * default.
 */
const kind = (row: Row): TodoKind => ({
  source: 'oa',
  ai: false,
  tier: null,
  asks: {},
  confirmed: false,
  customer: row.title.includes('{customer}'),
  histories: row.asks ? UNSUBMITTED_HISTORIES : OPEN_HISTORIES,
  ...row,
})

/** A kind of task that the AI writes. */
const aiTask = (
  module: string,
  title: string,
  [saw, judge, steps, later]: readonly [string, string, string, string],
  result: string,
  more: Partial<TodoKind> = {},
) =>
  kind({
    module,
    title,
    detail: `看到：${saw}\n判断：${judge}\n怎么做：${steps}\n回头看：${later}`,
    result,
    source: 'biz',
    ai: true,
    ...more,
  })

/**
 * The position of a kind sets the ids of its tasks and where its histories start, so add new kinds
 * at the end to keep those of the others. Its title seeds its random numbers, so a new title also
 * changes the generated content. Each kind has ten ids per company, of which four people with two
 * tasks use eight.
 */
export const TODO_KINDS: readonly TodoKind[] = [
  aiTask(
    '补货',
    '给「{goods}」下采购单，至少 {many} 件',
    [
      '{shop}近 7 天每天卖 {many} 件，库存只够 {few} 天。',
      '供货商交期 {days} 天，再晚就要断货。',
      '1. 找供货商确认价格；2. 下采购单；3. 把到货日写进回报',
      '{few} 天后看库存有没有回到安全线。',
    ],
    '采购单下了 {many} 件，供货商答应 {few} 天后到仓。',
  ),
  aiTask(
    '推广',
    '把「{goods}」的推广出价降一成',
    [
      '连续 {few} 天花费 {money}，只带来 {few} 单。',
      '词太宽，进来的人不是批发客户。',
      '1. 出价降 10%；2. 停掉转化为 0 的词；3. 截图放进凭证',
      '7 天后看花费和订单。',
    ],
    '出价降了一成，停掉 {few} 个没转化的词。',
    { confirmed: true, histories: ['submitted', 'waiting', 'claimed'] },
  ),
  aiTask(
    '客户',
    '联系{customer}，问问为什么 {days} 天没下单',
    [
      '以前平均 12 天订一次，最近一次订了「{goods}」。',
      '可能换了供货商，也可能在等活动。',
      '1. 打电话；2. 记下原因；3. 有意向就报活动价',
      '14 天后看有没有回来下单。',
    ],
    '电话打通了，客户说在等活动价，周五前给他报价。',
    { asks: { recall: 'churn' } },
  ),
  aiTask(
    '售后',
    '「{goods}」退款多，换五层纸箱',
    [
      '本周 {few} 笔退款都说运输破损。',
      '包装太薄，远途尤其明显。',
      '1. 通知仓库换箱；2. 抽查 {few} 单',
      '两周后看退款率有没有回落。',
    ],
    '仓库今天起用五层箱，抽查 {few} 单没有破损。',
  ),
  kind({
    module: '数据',
    title: '补传{shop}缺的 {few} 天订单',
    detail: '平台导出后在「订单上传」里传，重复的会自动跳过。',
    result: '{few} 天的订单都传上去了，核对过行数。',
  }),
  kind({
    module: '办公',
    title: '整理「{goods}」的质检报告发给{customer}',
    detail: '客户要走他们的采购流程，这周内给到。',
    result: '报告发到客户邮箱，对方说收到了。',
  }),
  aiTask(
    '客户',
    '{customer}这周订货少了一半，先问一声',
    [
      '前四周平均每周 {money}，这周只订了一次。',
      '还没流失，问一句最省事。',
      '旺旺或电话问问近况',
      '7 天后看订货有没有回来。',
    ],
    '客户说这两天在盘库存，下周照常订。',
    { asks: { recall: 'decline' } },
  ),
  aiTask(
    '应收',
    '{customer}的 {money} 货款过了账期，催一催',
    [
      '账期已过 {few} 天，上次催款没有答复。',
      '老客户，先问清是不是走流程慢。',
      '打电话问哪天能付，记下答应的日期',
      '答应的日子看到账没有。',
    ],
    '财务说在走流程，答应这周五付。',
    { asks: { outcome: true } },
  ),
  aiTask(
    '清仓',
    '「{goods}」{days} 天没卖动，定个处理办法',
    [
      '仓里还有 {many} 件，占着 {money}。',
      '过季了，放着只会更难卖。',
      '清仓、调拨或保留，选一个写清理由',
      '14 天后看库存降了多少。',
    ],
    '和老板商量过，按八折清，周末前挂出去。',
    { asks: { clearance: true } },
  ),
  kind({
    module: '商品',
    title: '把「{goods}」的首图换成实拍图',
    detail: '看到：点击率比同类低 {rate}。\n怎么做：1. 找仓库借样品；2. 拍三张；3. 换首图',
    result: '三张实拍图换好了，明天看点击率。',
    source: 'chat',
  }),
  kind({
    module: '活动',
    title: '给{customer}做一份「{goods}」的活动报价',
    detail: '在 AI 助手里问过：订满 {many} 件可以让利 {rate} 以内。',
    result: '报价单发过去了，客户要和老板商量。',
    source: 'chat',
  }),
  kind({
    module: '办公',
    title: '{shop}的运费模板下周一调整，留意客户询问',
    detail: '新疆、西藏加收 {few} 元，其他地区不变。',
    result: '看过了，话术发在群里。',
    tier: 'info',
    histories: ['given', 'claimed'],
  }),
]
