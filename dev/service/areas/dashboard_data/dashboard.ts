/*
 * Answers the dashboard request with a set of named blocks. The route checks the viewer and the
 * period, gathers everything the blocks depend on into one `View`, and then runs the function for
 * each requested name. Each result is wrapped in the same envelope with a state and a data day.
 * Figures come from the sales data, while texts such as the top three tasks are fixed samples.
 */
import { addDays } from '../../../../src/core/tools/days'
import { nonBlank, lookup } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import type { Company, Shop } from '../../data/companies'
import { daysFrom, salesOf, total } from '../../data/sales'
import type { Figure } from '../../data/sales'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { dataDay, scopeOf, seesProfit } from '../../scope'
import type { Scope } from '../../scope'
import { dayOf, momentOf, stamp } from '../../time'
import type { Home } from './home'
import { digestOf, reportOf } from './home_sections'
import { gapsOf, lightsOf, lightWire } from './lights'
import { isPeriod, spansOf } from './periods'
import type { Span } from './periods'

/**
 * Settled once per request, so all blocks of a response describe the same day, shops and rights.
 */
interface View {
  readonly scope: Scope
  readonly day: string
  readonly period: string
  /**
   * Null stands for all shops in the scope.
   */
  readonly shop: string | null
  /**
   * Whether profit may be shown. Blocks with sales figures must check it themselves.
   */
  readonly profit: boolean
}

/**
 * Pairs the name in the response with the figure in the sales data. They can differ: `promo_cost`
 * is read from `ad_spend`.
 */
const METRICS: readonly (readonly [name: string, figure: Figure])[] = [
  ['ship_amount', 'ship_amount'],
  ['promo_cost', 'ad_spend'],
  ['orders_paid', 'pay_orders'],
  ['orders_shipped', 'ship_orders'],
  ['dropship_buyers', 'dropship_buyers'],
  ['all_buyers', 'buyers'],
  ['new_dropship_buyers', 'new_buyers'],
  ['pay_amount', 'pay_amount'],
]
/**
 * Kept apart from `METRICS` so that `rangeOf` can leave it out for people who may not see profit.
 */
const PROFIT = ['profit_after_ads', 'profit'] as const

/** The blocks that are returned if the request names none. */
const FIRST_BLOCKS = ['kpi_range', 'company_ranges', 'ai_brief', 'shops', 'today_top3']

/**
 * Both null and `offline` select every shop in the scope. Another code selects the shops that
 * carry it, which may be none.
 */
const shopsOf = ({ companies }: Scope, code: string | null) =>
  companies
    .flatMap(({ shops }) => shops)
    .filter((shop) => code === null || code === 'offline' || shop.code === code)

const sumOf = (shops: readonly Shop[], { from, to }: Span, figure: Figure) =>
  total(shops, daysFrom(from, to), figure)

/**
 * Sums every metric over the current span and over the previous one, for the same shops. The
 * coverage ignores the chosen shop and lists the gaps of all companies in the scope.
 */
function rangeOf({ scope, day, period, shop, profit }: View) {
  const { current, previous } = spansOf(period, day)
  const shops = shopsOf(scope, shop)
  const metrics = profit ? [...METRICS, PROFIT] : METRICS
  // One object serves as the description of every metric. Spreading `current` adds its `from` and
  // `to`.
  const meta = {
    status: 'complete',
    as_of: day,
    ...current,
    expected_to: day,
    lag_days: 0,
    fallback: false,
    prev_comparable: true,
    missing: [],
  }
  return {
    company: scope.company?.site ?? 'group',
    period,
    ...current,
    prev_from: previous.from,
    prev_to: previous.to,
    data_date: day,
    coverage: {
      companies: scope.companies.map(({ site }) => site),
      missing: scope.companies.flatMap((company) =>
        gapsOf(company, day).map((gap) => ({ company: company.site, name: company.name, ...gap })),
      ),
    },
    metrics: Object.fromEntries(
      metrics.map(([name, figure]) => [
        name,
        { cur: sumOf(shops, current, figure), prev: sumOf(shops, previous, figure) },
      ]),
    ),
    metric_meta: Object.fromEntries(metrics.map(([name]) => [name, meta])),
  }
}

/**
 * Lets `company_ranges` reuse `rangeOf` for a single company.
 */
const scopeTo = (company: Company): Scope => ({ company, companies: [company], forbidden: false })

/**
 * Covers 30 days including the data day, whatever period was requested. Without the right to see
 * it, `profit` is null rather than absent, so rows keep their shape.
 */
function shopTrends({ scope, shop, day, profit }: View) {
  return shopsOf(scope, shop).map((each) => ({
    shop_code: each.code,
    shop_name: each.name,
    trend: daysFrom(addDays(day, -29), day).map((date) => {
      const sales = salesOf(each, date)
      return {
        date,
        pay_amount: sales.pay_amount,
        pay_orders: sales.pay_orders,
        ship_amount: sales.ship_amount,
        ship_orders: sales.ship_orders,
        profit: profit ? sales.profit : null,
      }
    }),
  }))
}

const TOP3 = ['先发快超时的订单', '给快断货的商品下采购单', '回访一个月没下单的老客户']

/** One row for each company in the scope. */
const perCompany = ({ scope }: View, row: (company: Company, index: number) => object) => ({
  rows: scope.companies.map((company, index) => ({
    company: company.site,
    company_name: company.name,
    ...row(company, index),
  })),
})

export function createDashboardRoutes(now: () => number, home: Home): Routes<Call> {
  // The envelope around each block. It reads the clock on every call, so `as_of` follows the
  // current data day.
  const block = (data: unknown) => ({
    state: 'ok',
    data,
    message: '',
    reason: '',
    as_of: dataDay(now()),
  })

  // The keys are the names that the `block` parameter accepts. A new block needs just an entry
  // here, and one in `FIRST_BLOCKS` to be sent by default.
  const blocks: Readonly<Record<string, (view: View) => unknown>> = {
    kpi_range: rangeOf,

    // Envelopes are nested here: each company's range has its own, inside the one that the route
    // adds.
    company_ranges: (view) =>
      Object.fromEntries(
        view.scope.companies.map((company) => [
          company.site,
          block(rangeOf({ ...view, scope: scopeTo(company) })),
        ]),
      ),

    // The brief is dated 06:40 on the current day, while its figures belong to the data day.
    ai_brief: ({ scope, day }) => ({
      status: 'ready',
      data_date: day,
      generated_at: stamp(momentOf(dayOf(now()), '06:40')),
      url: null,
      items: [
        { title: '先办', text: digestOf(scope).summary_text },
        { title: '留意', text: '推广花费比上周高一点，订单没跟上的计划先停。' },
      ],
    }),

    shops: (view) => ({ shops: shopTrends(view) }),

    // Ranks restart at 1 for each company.
    today_top3: ({ scope }) => ({
      rows: scope.companies.flatMap(({ site, name }) =>
        TOP3.map((title, index) => ({ company: site, company_name: name, rank: index + 1, title })),
      ),
    }),

    // The sample value falls by 610 per company: 4200, 3590, 2980.
    promo_increment: (view) =>
      perCompany(view, (_, index) => ({ increment: 4200 - index * 610, cost: 980 })),

    promo_budget: (view) =>
      perCompany(view, (_, index) => ({ budget: 1500, used: 820 + index * 90 })),

    // The first two companies in the scope get the high risk level and later ones the medium
    // level.
    dist_churn: (view) =>
      perCompany(view, (_, index) => ({
        customers: 12 - index,
        risk_level: index < 2 ? '高' : '中',
      })),

    freshness: ({ scope, day }) => ({
      run: { data_as_of: day },
      lights: scope.companies.flatMap((company) =>
        lightsOf(company, day).map((light) => ({
          company: company.site,
          company_id: company.id,
          ...lightWire(light),
        })),
      ),
    }),

    feedback: ({ scope }) => home.feedbackOf(scope),

    digest: ({ scope }) => digestOf(scope),

    report: ({ scope, day }) => reportOf(scope, day),
  }

  return {
    'GET /api/home/v4/dashboard': (call) => {
      const { viewer, query } = call
      const scope = scopeOf(call)
      // Rights are checked before the parameters, so someone without access gets a 403 even if the
      // period is wrong too.
      if (viewer.role === null || scope.forbidden) throw new Refusal(403, '没有权限查看这家公司')
      const period = query.get('period') ?? '7d'
      // Must come before any block runs, because `rangeOf` passes the period on to `spansOf`.
      if (!isPeriod(period)) throw new Refusal(422, '没有这个周期')
      const view: View = {
        scope,
        period,
        day: dataDay(now()),
        shop: nonBlank(query.get('shop_code')),
        profit: seesProfit(viewer),
      }
      // A missing or blank `block` gives the default set. Names are split at commas and not
      // trimmed.
      const wanted = nonBlank(query.get('block'))?.split(',') ?? FIRST_BLOCKS
      // The list of companies is worked out with an empty query, so the company chosen in this
      // request doesn't narrow it.
      return {
        company: scope.company?.site ?? 'group',
        companies: block({
          items: scopeOf({ viewer, query: new URLSearchParams() }).companies.map(
            ({ site, name }) => ({ company_id: site, company_name: name }),
          ),
        }),
        blocks: Object.fromEntries(
          wanted.flatMap((name) => {
            // A name without a block is left out of the response instead of failing the whole
            // request.
            const fill = lookup(blocks, name)
            return fill ? [[name, block(fill(view))]] : []
          }),
        ),
      }
    },
  }
}
