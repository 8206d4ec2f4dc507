/**
 * The themes of the daily lists. Each company gets a list per theme, with a row for each customer
 * or product.
 */
import type { Asks, Tier } from '../../tasks/todo'

export interface Theme {
  readonly key: string
  readonly label: string
  readonly rule: string
  readonly action: string
  /**
   * Column names and cell templates for `createFiller`. Cells that contain only digits become
   * numbers.
   */
  readonly columns: Readonly<Record<string, string>>
  readonly evidence: string
  /** Explains what the figures mean. */
  readonly conclusion: string
  /** Explains how the figures were calculated. */
  readonly sum: string
  /**
   * Details that people have to report when they handle a row. Each row gets one of these entries
   * at random.
   */
  readonly asks: readonly Asks[]
  readonly about: 'customer' | 'item'
  readonly tiers: readonly Tier[]
  /** Whether each row is a separate task; otherwise the whole list is one task. */
  readonly single: boolean
  /** Whether the list has to be confirmed before its rows can be handled. */
  readonly confirmed: boolean
  /** A second problem, which some of the rows have. */
  readonly also: { readonly rule: string; readonly action: string } | null
  /** The result that people enter when they have handled a row. */
  readonly result: string
}

const MOSTLY_WEEK: readonly Tier[] = ['must', 'week', 'week']

export const THEMES: readonly Theme[] = [
  {
    key: 'ship_delay',
    label: '催发货',
    rule: 'ship_late',
    action: '联系仓库，今天发出并回填单号',
    columns: {
      客户: '{customer}',
      商品: '{goods}',
      店铺: '{shop}',
      订单号: 'DD{many}{days}{few}',
      件数: '{many}',
      金额: '{money}',
    },
    evidence: '付款 {days} 小时还没发货，离平台承诺时间不到 {few} 小时。',
    conclusion: '今天 {hour}:00 前发不出就算超时。',
    sum: '付款时间加 48 小时，减去现在。',
    asks: [{}],
    about: 'customer',
    tiers: ['must', 'must', 'week'],
    single: true,
    confirmed: false,
    also: null,
    result: '仓库今天下午发出，单号已回填。',
  },
  {
    key: 'goods_handling',
    label: '商品处理',
    rule: 'goods_stale',
    action: '清仓、调拨或保留，选一个',
    columns: {
      商品: '{goods}',
      店铺: '{shop}',
      库存: '{many}',
      占用资金: '{money}',
      毛利率: '{rate}',
    },
    evidence: '60 天没有动销，占用资金 {money}。',
    conclusion: '这批货再放 {few} 周就过季了。',
    sum: '近 60 天销量为 0，且库存大于 10 件。',
    asks: [{}],
    about: 'item',
    tiers: MOSTLY_WEEK,
    single: false,
    confirmed: true,
    also: { rule: 'goods_image', action: '首图换成实拍图' },
    result: '按八折清仓，周五前挂出去。',
  },
  {
    key: 'customer_followup',
    label: '客户跟进',
    rule: 'cust_lapse',
    action: '打电话问原因，有意向就报活动价',
    columns: { 客户: '{customer}', 常订商品: '{goods}', 店铺: '{shop}', 没下单天数: '{days}' },
    evidence: '以前平均 12 天订一次，已经 {days} 天没下单。',
    conclusion: '按以往的节奏，早该订第二次了。',
    sum: '没下单天数超过平均间隔的两倍。',
    asks: [{ recall: 'churn' }, { recall: 'cliff' }, { recall: 'no_order' }],
    about: 'customer',
    tiers: MOSTLY_WEEK,
    single: false,
    confirmed: false,
    also: null,
    result: '联系上了，客户下周补货。',
  },
  {
    key: 'unpaid_receivables',
    label: '应收催收',
    rule: 'ar_collect',
    action: '催款并记下答应的日期',
    columns: { 客户: '{customer}', 欠款: '{money}', 超期天数: '{days}', 店铺: '{shop}' },
    evidence: '账期已过 {days} 天，催过 {few} 次。',
    conclusion: '先问清是走流程慢，还是不想付。',
    sum: '账单日加账期，减去今天。',
    asks: [{ outcome: true }],
    about: 'customer',
    tiers: MOSTLY_WEEK,
    single: false,
    confirmed: false,
    also: null,
    result: '财务答应这周付一半。',
  },
  {
    key: 'promotion_round',
    label: '推广轮次',
    rule: 'promo_round',
    action: '看一眼新一轮出价，不对就改回去',
    columns: { 商品: '{goods}', 店铺: '{shop}', 本轮花费: '{money}', 带来订单: '{few}' },
    evidence: '系统昨晚把出价调低了 {rate}，今天花了 {money}。',
    conclusion: '自动调过了，知道就行。',
    sum: '按近 7 天投产比，每晚调一次。',
    asks: [{}],
    about: 'item',
    tiers: ['info'],
    single: false,
    confirmed: false,
    also: null,
    result: '看过了，没问题。',
  },
]

export const MARKS = ['new', 'worsened', 'recur', 'ongoing'] as const
export type Mark = (typeof MARKS)[number]
