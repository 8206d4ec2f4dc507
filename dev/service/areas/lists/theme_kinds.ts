/** The daily lists: one theme, one company, one row for each thing to look after. */

export interface Theme {
  readonly key: string
  readonly label: string
  readonly rule: string
  readonly action: string
  readonly evidence: string
  /** Column names with texts whose gaps `createFiller` fills; a number stays one. */
  readonly columns: Readonly<Record<string, string>>
  /** A boss confirms the whole batch before anybody starts. */
  readonly confirmed: boolean
}

export const THEMES: readonly Theme[] = [
  {
    key: 'ship_delay',
    label: '催发货',
    rule: 'ship_late',
    action: '联系仓库，今天发出并回填单号',
    evidence: '付款 {days} 小时还没发货，离平台承诺时间不到 {few} 小时。',
    columns: {
      客户: '{customer}',
      商品: '{goods}',
      店铺: '{shop}',
      件数: '{many}',
      金额: '{money}',
    },
    confirmed: false,
  },
  {
    key: 'goods_handling',
    label: '商品处理',
    rule: 'goods_stale',
    action: '清仓、调拨或保留，选一个',
    evidence: '60 天没有动销，占用资金 {money}。',
    columns: {
      商品: '{goods}',
      店铺: '{shop}',
      库存: '{many}',
      占用资金: '{money}',
      毛利率: '{rate}',
    },
    confirmed: true,
  },
  {
    key: 'customer_followup',
    label: '客户跟进',
    rule: 'cust_lapse',
    action: '打电话问原因，有意向就报活动价',
    evidence: '以前平均 12 天订一次，已经 {days} 天没下单。',
    columns: { 客户: '{customer}', 常订商品: '{goods}', 店铺: '{shop}', 没下单天数: '{days}' },
    confirmed: false,
  },
  {
    key: 'unpaid_receivables',
    label: '应收催收',
    rule: 'ar_collect',
    action: '催款并记下答应的日期',
    evidence: '账期已过 {days} 天，催过 {few} 次。',
    columns: { 客户: '{customer}', 欠款: '{money}', 超期天数: '{days}', 店铺: '{shop}' },
    confirmed: false,
  },
]

export const MARKS = ['new', 'worsened', 'recur', 'ongoing'] as const
