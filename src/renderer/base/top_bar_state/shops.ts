/**
 * The shop filter and a shop's daily figures. Each online shop has its own code. All other shops
 * are combined under the code `offline`.
 */
import { compareChinese, compareTexts } from '../../../core/tools/collation'
import { num, str } from '../../../core/tools/readers'
import type { Rec } from '../../../core/tools/readers'
import type { OrderMetric } from './calibers'

export const OFFLINE_SHOP = 'offline'
export const OFFLINE_SHOP_LABEL = '线下代发'
export const NAMELESS_SHOP = '店铺名称缺数'

export const isCollectedShop = (code: unknown): code is string =>
  typeof code === 'string' && /^[a-z][a-z0-9_]*$/.test(code)

export interface ShopOption {
  readonly value: string
  readonly label: string
}

/** The online shops in these rows, sorted by name. A shop's name is taken from its first row. */
function collectedShopOptions(rows: readonly Rec[]): ShopOption[] {
  const names = new Map<string, string>()
  for (const { shop_code: code, shop_name: name } of rows) {
    if (isCollectedShop(code) && !names.has(code)) names.set(code, str(name) || NAMELESS_SHOP)
  }
  return [...names]
    .map(([value, label]) => ({ value, label }))
    .sort((a, b) => compareChinese(a.label, b.label))
}

/** The shop options of the top bar: the online shops, then all others combined. */
export const tdShopOptions = (rows: readonly Rec[]): ShopOption[] => [
  ...collectedShopOptions(rows),
  { value: OFFLINE_SHOP, label: OFFLINE_SHOP_LABEL },
]

export interface ShopDay {
  readonly date: string
  readonly orders: number | null
  readonly amount: number | null
  readonly profit: number | null
}

/** One shop's figures day by day, the oldest first. */
export function shopDaysOf(rows: readonly Rec[], code: string, metric: OrderMetric): ShopDay[] {
  const [orders, amount] =
    metric === 'orders_paid'
      ? ['pay_order_count', 'pay_amount']
      : ['ship_order_count', 'ship_amount']
  return rows
    .filter((row) => row.shop_code === code && typeof row.biz_date === 'string')
    .map((row) => ({
      date: String(row.biz_date).slice(0, 10),
      orders: num(row[orders]),
      amount: num(row[amount]),
      profit: num(row.profit),
    }))
    .sort((a, b) => compareTexts(a.date, b.date))
}
