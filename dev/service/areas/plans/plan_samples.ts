/** Sample plan items of each role. */
import type { Role } from '../../data/people'

/**
 * A positional row that `createPlanStores` unpacks into an item. The day is an offset, so the
 * samples move along with the day on which a store is created.
 */
export type PlanRow = readonly [
  /** Days from today; negative for past days. */
  day: number,
  clock: string | null,
  priority: 'high' | 'medium' | 'low',
  title: string,
  description?: string,
  more?: {
    readonly end_time?: string
    readonly category?: string
    /**
     * Rows without a status become pending items, even in the past. The row at -74, for example,
     * is reported by `taskWire` as 74 days overdue on the day the store is created.
     */
    readonly status?: 'expired'
    readonly todo_id?: number
    readonly theme_row_id?: number
  },
]

const OPERATION: readonly PlanRow[] = [
  [-74, null, 'low', '整理去年的主图素材'],
  [-19, null, 'medium', '把滞销款拍成组合装'],
  [-6, '14:00', 'medium', '回访 3 位一个月没下单的代发客户'],
  [-2, '16:30', 'high', '补传昨天漏掉的订单文件', '周末两天的也一起传。'],
  [-1, '15:00', 'low', '报名晚场直播', '', { category: '推广', status: 'expired' }],
  [-1, null, 'medium', '核对推广账单'],
  [
    0,
    '09:30',
    'high',
    '和仓库核对缺货清单',
    '先看保温杯和收纳箱。',
    { end_time: '10:30', category: 'work', theme_row_id: 3102 },
  ],
  [0, '11:00', 'medium', '回复平台的违规申诉', '', { category: '商品', todo_id: 20418 }],
  [0, '15:30', 'medium', '给新款换主图', '用周一拍的那组。', { category: '商品' }],
  [0, '17:30', 'low', '记今天的推广花费'],
  [0, null, 'high', '催两笔快超时的订单'],
  [1, '10:00', 'medium', '盘点赠品库存'],
  [1, null, 'low', '更新常见问题的回复'],
  [3, '14:30', 'medium', '和供货商谈下一批的价格'],
  [8, null, 'medium', '准备月底大促的报名'],
]

const LEADING: readonly PlanRow[] = [
  [-31, null, 'medium', '重谈快递合同'],
  [-4, '10:00', 'high', '看完运营组的周报并回复'],
  [-1, '17:00', 'medium', '批下周的推广预算'],
  [0, '10:30', 'high', '定下周的清仓名单'],
  [0, '14:00', 'medium', '和财务对超期欠款', '三家超过 30 天，今天定停不停货。'],
  [0, '16:00', 'medium', '面试一位运营'],
  [0, null, 'low', '看同行的新品'],
  [1, '09:30', 'medium', '和快递谈加急件的价格'],
  [2, '15:00', 'high', '去仓库看新货架'],
  [6, null, 'medium', '下个月的目标'],
]

const SUPPORT: readonly PlanRow[] = [
  [-3, null, 'medium', '把差评原因分类'],
  [0, '10:00', 'high', '跟进两笔破损退款'],
  [0, '14:00', 'medium', '给大客户回电话'],
  [0, null, 'low', '更新快捷回复'],
  [1, '10:00', 'medium', '和仓库核对少件'],
]

/**
 * The record type requires an entry for every role. `SUPPORT.slice(3)` leaves the last two support
 * rows: one for today without a time, and one for tomorrow at 10:00.
 */
export const PLANS: Readonly<Record<Role, readonly PlanRow[]>> = {
  hq: LEADING,
  branch_boss: LEADING,
  platform_admin: SUPPORT.slice(3),
  operator: OPERATION,
  service: SUPPORT,
}
