/** Sample texts for daily notes, and plan items of colleagues. */

export const MORNINGS: readonly string[] = [
  '先发昨天剩下的超时订单。\n上午回完差评，下午对推广账单。',
  '上午给三个新款换主图。\n下午和仓库核对缺货。',
  '催供货商报价。\n整理活动报名的商品。',
  '先看夜里的留言，再处理两笔破损退款。',
  '给一个月没下单的客户打电话，至少五个。',
  '补齐商品资料，下架卖不动的三款。',
]

/**
 * Each entry makes one evening note. `words` holds the keywords in a single text, separated by
 * full-width commas because the daily notes split it there: '充实，有点累' becomes two keywords. If
 * `followup` is blank, the note stores null instead.
 */
export const EVENINGS: readonly (readonly [
  achievement: string,
  blocker: string,
  words: string,
  followup: string,
])[] = [
  ['超时订单全部发出，差评回了 4 条。', '', '踏实', '看客户有没有改评价'],
  ['主图换好两款。', '保温杯的样品还没到，第三款拍不了。', '有点急', '早上问仓库样品'],
  ['推广账单对完，多扣的 86 元已申诉。', '', '充实，有点累', ''],
  ['电话打了 6 个，两位客户答应补货。', '大客户要的价格要老板定。', '', '等老板回价格'],
  ['活动报名交了，12 款都过审。', '', '顺利', ''],
  ['两款新品上架，资料都补齐了。', '', '', '看新品的点击'],
  ['仓库的缺货清单对完，改了 7 款的承诺时间。', '', '踏实', ''],
  ['差评全部回复，客户退了一笔。', '没有', '', ''],
  ['退款都处理完了。', '物流说周末才能查到丢件。', '累', '再催一次物流'],
]

/**
 * Items without a `clock` have no fixed time. An `end` is given only together with a `clock` and
 * is later than it, as in 14:00 to 16:00; keep to this when adding entries.
 */
export const COLLEAGUE_PLANS: readonly (readonly [
  title: string,
  clock: string | null,
  end: string | null,
  priority: 'high' | 'medium' | 'low',
  category: string,
])[] = [
  ['发完昨天剩下的订单', '09:00', '10:00', 'high', '订单'],
  ['回复差评和售后留言', '10:00', null, 'medium', '客户'],
  ['核对推广花费', '17:30', null, 'low', '推广'],
  ['给新款拍主图', '14:00', '16:00', 'medium', '商品'],
  ['和仓库核对缺货清单', '09:30', null, 'high', '订单'],
  ['回访沉默客户', '15:00', '16:00', 'medium', '客户'],
  ['整理活动报名的商品', null, null, 'medium', '商品'],
  ['补齐两款商品的检测报告', '11:00', null, 'high', '商品'],
  ['和供货商谈交期', '16:00', null, 'medium', '采购'],
  ['更新快捷回复', null, null, 'low', 'work'],
]
