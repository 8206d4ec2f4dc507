/** Work that the daily run gathers into one task with a row for each customer or product. */
import type { Role } from '../../../data/people'
import type { Asks } from '../todo'

export interface RowKind {
  /** The theme of the daily list whose rows these are. */
  readonly key: string
  readonly label: string
  readonly rule: string
  readonly category: string
  readonly action: string
  /** Column names with texts whose gaps `createFiller` fills. */
  readonly columns: Readonly<Record<string, string>>
  /** What a row asks for; which of these, chance has it. */
  readonly asks: readonly Asks[]
  readonly result: string
  readonly owner: Role
}

export const ROW_KINDS: readonly RowKind[] = [
  {
    key: 'customer_followup',
    label: '客户跟进',
    rule: 'cust_lapse',
    category: '',
    action: '打电话问原因，有意向就报活动价',
    columns: { 客户: '{customer}', 常订商品: '{goods}', 没下单天数: '{days}' },
    asks: [{ recall: 'churn' }, { recall: 'cliff' }, { recall: 'no_order' }],
    result: '联系上了，客户下周补货。',
    owner: 'operator',
  },
  {
    key: 'unpaid_receivables',
    label: '应收催收',
    rule: 'ar_collect',
    category: '',
    action: '催款并记下答应的日期',
    columns: { 客户: '{customer}', 欠款: '{money}', 超期天数: '{days}' },
    asks: [{ outcome: true }],
    result: '财务答应这周付一半。',
    owner: 'operator',
  },
  {
    key: 'goods_handling',
    label: '商品处理',
    rule: 'goods_stale',
    category: '',
    action: '清仓、调拨或保留，选一个',
    columns: { 商品: '{goods}', 库存: '{many}', 占用资金: '{money}', 毛利率: '{rate}' },
    asks: [{}],
    result: '按八折清仓，周五前挂出去。',
    owner: 'operator',
  },
  {
    key: 'peer_rise',
    label: '同行热卖',
    rule: 'peer_rise',
    category: 'jst_peer_rise',
    action: '决定跟不跟，跟的话交给哪家店',
    columns: {
      商品: '{goods}',
      同行近7天销量: '{many}',
      比上周多: '{rate}',
      同行售价: '￥{few}.{many}',
    },
    asks: [{}],
    result: '',
    owner: 'branch_boss',
  },
  {
    key: 'product_follow',
    label: '商品跟进',
    rule: 'product_follow',
    category: 'jst_product_follow',
    action: '上架同款，或者说明为什么先不动',
    columns: { 商品: '{goods}', 同行近7天销量: '{many}', 同行售价: '￥{few}.{many}' },
    asks: [{}],
    result: '样品已经在路上，到了就上架。',
    owner: 'operator',
  },
]
