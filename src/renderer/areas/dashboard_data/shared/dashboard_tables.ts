/** The blocks of the dashboard as tables with flat rows. */
import { fenxiViewOf } from '../../../../core/companies'
import { validEntries, obj, lookup } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { parseDigest } from '../home/digest'
import { currentCid, dashboardBlock } from './dashboard'
import { blockData, draftData } from './dashboard_blocks'

/**
 * Gives the nested blocks of the dashboard as lists of flat rows. `TABLES` pairs each table name
 * with a block and a reader, and `dashboardTable` picks the block for the current company, unwraps
 * its data and hands them to that reader. The readers only see an object, as the state of a block
 * is dealt with before they run. Nothing is cached: each call builds its rows again from the
 * current blocks.
 */
const plainRows = ({ rows }: Rec) => validEntries(rows, obj)

/**
 * Gives one row for each shop and day, so a shop with 3 valid days yields 3 rows and one without
 * days yields none.
 */
const shopDays = ({ shops }: Rec) =>
  validEntries(shops, obj).flatMap(({ shop_code, shop_name, trend }) =>
    validEntries(trend, obj).map((day) => ({
      shop_code,
      shop_name,
      biz_date: day.date,
      pay_amount: day.pay_amount,
      pay_order_count: day.pay_orders,
      ship_amount: day.ship_amount,
      ship_order_count: day.ship_orders,
      profit: day.profit,
    })),
  )

const STALE_DAYS: Readonly<Record<string, number>> = Object.freeze({ red: 2, yellow: 1 })

/**
 * The days come from the colour, not from the dates: red gives 2, yellow 1 and anything else 0.
 */
const freshness = ({ lights, run }: Rec) =>
  validEntries(lights, obj).map((light) => ({
    company: light.company,
    company_id: light.company_id,
    dataset: light.group,
    dataset_name: text(light.group_text) || light.group,
    latest_date: light.stop_date ?? obj(run)?.data_as_of,
    stale_days: lookup(STALE_DAYS, light.color) ?? 0,
    shop_code: light.shop_code,
  }))

const report = ({ report_date, summary, title }: Rec) => [
  { biz_date: report_date, content: summary, title },
]

/**
 * The single object is wrapped in a list so that a digest refused by `parseDigest` gives an empty
 * table instead of a null row.
 */
const digest = (data: Rec) => validEntries([data], parseDigest).map((each) => ({ ...each }))

type Table = readonly [block: string, read: (data: Rec) => readonly Rec[]]

/** The tables and the blocks they are read from. The screens only use the two tables of shops. */
const TABLES = Object.freeze({
  pub_today_top3: ['today_top3', plainRows],
  pub_promo_increment: ['promo_increment', plainRows],
  pub_promo_budget: ['promo_budget', plainRows],
  pub_dist_churn: ['dist_churn', plainRows],
  pub_kpi_shop_day: ['shops', shopDays],
  all_shops: ['all_shops', shopDays],
  derived_freshness: ['freshness', freshness],
  pub_ai_digest: ['report', report],
  oa_today_digest: ['digest', digest],
  field_feedback: ['feedback', ({ items }: Rec) => validEntries(items, obj)],
} satisfies Record<string, Table>)
export type TableName = keyof typeof TABLES

const isAbout =
  (company: string) =>
  ({ company: code, company_id, company_code }: Rec) =>
    [code, company_id, company_code].includes(company)

/** The rows of the current company, taken from the group's block if the company has none. */
export function dashboardTable(name: TableName): readonly Rec[] {
  const [block, read] = TABLES[name]
  const company = currentCid()
  const mine = dashboardBlock(block, company)
  // A digest that hasn't been generated must still give its row, which `blockData` would not
  // provide.
  const dataOf = block === 'digest' ? draftData : blockData
  // The group's block is used only if the company has no block at all. An own block without usable
  // data gives an empty table.
  const data = obj(dataOf(mine ?? dashboardBlock(block, 'group')))
  const rows = data ? read(data) : []
  // Own rows may lack a company field, so filtering them would lose them.
  return mine ? rows : rows.filter(isAbout(fenxiViewOf(company)))
}
