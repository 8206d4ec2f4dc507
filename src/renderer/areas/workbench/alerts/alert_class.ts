/** Sorts open reminders into kinds, by the words in their titles. */

export interface AlertClass {
  readonly key: string
  readonly label: string
  /** One sentence on which reminders belong to the kind. */
  readonly desc: string
  /** The page of the analysis site that lists these reminders; null if there is none. */
  readonly pagePath: string | null
  /** The position in the list: known kinds come first. */
  readonly rank: number
}

const known = (rank: number, key: string, label: string, desc: string, pagePath: string) =>
  Object.freeze({ key, label, desc, pagePath, rank })

const CHURN = known(
  0,
  'churn',
  '停单客户召回',
  '超过 2 天没下单的 1688 代发客户，逐客户跟进；点开是每一位客户的完整记录。',
  '/td/customers/2',
)
const SILENT = known(
  1,
  'silent',
  '沉默预警',
  '断崖、下跌或当天没下单的客户，逐客户跟进；点开是每一位客户的完整记录。',
  '/td/customers/2',
)
const HIGH_AFTERSALE = known(
  2,
  'high_aftersale',
  '高售后商品',
  '售后率偏高的商品，系统已按清单聚合。',
  '/td/products/5',
)
const GOODS_DELIST = known(
  3,
  'goods_delist',
  '需要下架的商品',
  '建议下架的商品，系统已按清单聚合。',
  '/td/products/2',
)
const PROMO_INCREASE = known(
  4,
  'promo_increase',
  '需要加大推广的商品',
  '建议加推或提高出价的商品，系统已按清单聚合。',
  '/td/promotion/1',
)
const OTHER_RANK = 99
const OTHER_DESC = '按提醒标题归到一起；点开看这一类里的每一条记录。'

type Rule = readonly [words: RegExp, kind: AlertClass]
const OF_GOODS: readonly Rule[] = [
  [/售后/, HIGH_AFTERSALE],
  [/下架|清仓|商品去处/, GOODS_DELIST],
  [/加大推广|加推|提高出价|提价|加词/, PROMO_INCREASE],
]
const OF_CUSTOMERS: readonly Rule[] = [
  [/沉默|断崖|下跌/, SILENT],
  [/停单|召回|流失|回访|挽单/, CHURN],
]

const firstOf = (rules: readonly Rule[], text: string) =>
  rules.find(([words]) => words.test(text))?.[1]

/** The number of customers or products at the end of a title, such as （1,234 个）. */
const COUNT_IN_TITLE = /[（(]\s*([\d,]+)\s*个\s*[）)]\s*$/

export function countOfTitle(title: string): number | null {
  const digits = COUNT_IN_TITLE.exec(title)?.[1]?.replaceAll(',', '')
  const count = digits ? Number(digits) : NaN
  return Number.isSafeInteger(count) ? count : null
}

/** The part of a title before the colon, such as 库存预警 in 库存预警：A 店（12 个）. */
function typeOfTitle(title: string): string {
  const text = title.replace(COUNT_IN_TITLE, '').trim()
  const colon = text.search(/(?<!^)[：:]/)
  return (colon < 0 ? text : text.slice(0, colon)).trim()
}

/**
 * Returns the kind whose words are in the title or, failing that, in the name of the business
 * module. Other reminders get a kind named after their title or module.
 */
export function categoryOf(title: string, module: string): AlertClass {
  const kind =
    firstOf([...OF_GOODS, ...OF_CUSTOMERS], title) ??
    firstOf([...OF_CUSTOMERS, ...OF_GOODS], module + title)
  if (kind) return kind
  const label = typeOfTitle(title) || module || '其他提醒'
  return { key: `other:${label}`, label, desc: OTHER_DESC, pagePath: null, rank: OTHER_RANK }
}
