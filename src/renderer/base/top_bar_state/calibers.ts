/** The caliber (口径) of order figures: whether they count paid or shipped orders. */

export type OrderMetric = 'orders_paid' | 'orders_shipped'

const TERMS = Object.freeze({
  orders: ['付款订单', '发货订单'],
  amount: ['付款金额', '发货金额'],
  name: ['付款口径', '发货口径'],
  verb: ['付款', '发货'],
} as const)
export type CaliberKind = keyof typeof TERMS

export const caliberWordOf = (kind: CaliberKind, metric: OrderMetric): string =>
  TERMS[kind][metric === 'orders_shipped' ? 1 : 0]

/** The caliber's name for the service, the analysis site and `localStorage`. */
export const caliberParam = (metric: OrderMetric): 'paid' | 'shipped' =>
  metric === 'orders_paid' ? 'paid' : 'shipped'

export const metricOf = (caliber: string | null): OrderMetric =>
  caliber === 'paid' ? 'orders_paid' : 'orders_shipped'
