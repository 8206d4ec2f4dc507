/** A kind of reminder from the analysis site. Its texts are templates for `createFiller`. */

export interface AlertKind {
  /**
   * Becomes the `rule` of each row and the start of the row's key, such as `alert_churn-1` for the
   * first row.
   */
  readonly key: string
  readonly module: string
  /** The number of customers, products or reviews is appended. */
  readonly title: string
  /**
   * Filled once for each reminder. `{members}` is supplied to the title and to this text, but not
   * to the columns.
   */
  readonly detail: string
  /**
   * Copied to each row as it is, so placeholders would stay visible here.
   */
  readonly action: string
  /**
   * Maps the headings of the table to templates for its cells. Each row is filled by a filler of
   * its own.
   */
  readonly columns: Readonly<Record<string, string>>
  /**
   * Copied without filling in placeholders, like `action`. Null if the reminder leads nowhere.
   */
  readonly link: string | null
  /** The highest number of customers, products or reviews in a reminder. */
  readonly most: number
  /** The share of urgent reminders, from 0 to 1. */
  readonly urgent: number
}

/**
 * `writeAlerts` picks kinds by their position, so a new order changes which company gets which
 * reminder under which id. Another kind adds one reminder per company to the usual number. `most`
 * must be at least 3, the lower end of the range from which the count is drawn. It may exceed the
 * number of rows that are written: a reminder about 60 customers still says 60, but lists only 24
 * of them.
 */
export const ALERT_KINDS: readonly AlertKind[] = [
  {
    key: 'alert_churn',
    module: '客户',
    title: '停单客户召回：{shop}',
    detail:
      '{shop}有 {members} 位 1688 代发客户超过 2 天没下单。\n停得最久的是{customer}，已经 {days} 天。\n先联系常买「{goods}」的客户，他们的单量最大。',
    action: '逐位联系，问清停单原因',
    columns: { 客户: '{customer}', 没下单天数: '{days}', 常买: '{goods}', 上月下单: '{money}' },
    link: null,
    most: 60,
    urgent: 0.4,
  },
  {
    key: 'alert_silent',
    module: '客户',
    title: '客户断崖下跌：{shop}',
    detail: '{members} 位客户这周的订单比上周少一半以上。\n{customer}跌得最多，少了 {rate}。',
    action: '问清订单去了哪里',
    columns: { 客户: '{customer}', 比上周少: '{rate}', 上周下单: '{money}', 常买: '{goods}' },
    link: null,
    most: 40,
    urgent: 0.2,
  },
  {
    key: 'alert_aftersale',
    module: '商品',
    title: '高售后预警：{shop}',
    detail: '{members} 款商品近 7 天的售后率超过 8%。\n「{goods}」最高，{rate} 的订单有售后。',
    action: '看差评原因，先停推广',
    columns: { 商品: '{goods}', 售后率: '{rate}', 售后单数: '{few}', 近7天销量: '{many}' },
    link: null,
    most: 24,
    urgent: 0.3,
  },
  {
    key: 'alert_delist',
    module: '商品',
    title: '建议下架：{shop}',
    detail: '{members} 款商品 {days} 天没有出单，还占着推广和库位。',
    action: '下架，或写清为什么留',
    columns: { 商品: '{goods}', 没出单天数: '{days}', 库存: '{many}', 占用金额: '{money}' },
    link: null,
    most: 30,
    urgent: 0,
  },
  {
    key: 'alert_promotion',
    module: '推广',
    title: '建议加推：{shop}',
    detail: '{members} 款商品投产高、预算却常在中午前花完。\n「{goods}」每花 1 元带回 {few} 元。',
    action: '提高出价或预算',
    columns: { 商品: '{goods}', 投产比: '{few}', 近7天花费: '{money}', 建议加价: '{rate}' },
    link: null,
    most: 16,
    urgent: 0,
  },
  {
    key: 'alert_stock',
    module: '库存',
    title: '库存预警：{shop}',
    detail: '{members} 款商品的库存撑不过 {few} 天。\n「{goods}」每天卖 {many} 件，今天就要补。',
    action: '下采购单',
    columns: { 商品: '{goods}', 还能卖天数: '{few}', 每天销量: '{many}', 供货商交期: '{days} 天' },
    link: 'https://fenxi.lanhe.example/td/fulfillment/1',
    most: 20,
    urgent: 0.3,
  },
  {
    key: 'alert_reviews',
    module: '评价',
    title: '差评待回复：{shop}',
    detail: '{members} 条差评超过一天没有回复，多半在说「{goods}」的包装。',
    action: '回复差评',
    columns: { 商品: '{goods}', 差评天数: '{few}', 买家: '{customer}' },
    link: null,
    most: 12,
    urgent: 0,
  },
]
