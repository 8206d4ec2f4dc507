/** The groups of messages with their names. */
export const GROUP_LABELS = Object.freeze({
  work: '日常工作',
  order: '订单',
  promo: '推广',
  product: '商品',
  aftersale: '售后',
  finance: '财务',
  ai: 'AI',
  system: '系统通知',
})
export type GroupKey = keyof typeof GROUP_LABELS

/**
 * `Object.hasOwn` refuses inherited names such as `toString`, which the `in` operator would accept
 * as groups.
 */
export const isGroupKey = (value: unknown): value is GroupKey =>
  typeof value === 'string' && Object.hasOwn(GROUP_LABELS, value)
