/** The data of the sections in `home.ts`, with a function for each section. */
import { addDays } from '../../../../src/core/tools/days'
import { fmtMoney, fmtNum } from '../../../../src/core/tools/numbers'
import { COMPANIES } from '../../data/companies'
import { daysFrom, total } from '../../data/sales'
import type { Figure } from '../../data/sales'
import type { Scope } from '../../scope'
import { countOf, lightsOf, lightWire, worstOf } from './lights'

/**
 * Key in the sales data, label and unit. The order here is the order of the cards in both
 * `metrics` and `kpi`.
 */
const FIGURES: readonly (readonly [Figure, string, string])[] = [
  ['pay_amount', '付款金额', '元'],
  ['pay_orders', '付款订单', '单'],
  ['ship_orders', '发货订单', '单'],
  ['ad_spend', '推广花费', '元'],
  ['new_buyers', '新客', '位'],
]

/**
 * Change in percent, rounded to one decimal: from 90 to 120 is 0.3333, times 1000 rounds to 333,
 * which gives 33.3. A `before` of 0 gives 0 instead of a division by zero.
 */
const percent = (now: number, before: number) =>
  before === 0 ? 0 : Math.round(((now - before) / before) * 1000) / 10

const shopsOf = ({ companies }: Scope) => companies.flatMap(({ shops }) => shops)

const scopeName = ({ company }: Scope) => (company ? 'company' : 'all')

/**
 * Totals for the whole scope on three single days: `day`, the day before, and the same weekday a
 * week earlier. `metrics` and `kpi` both build on it, so their figures agree.
 */
function figuresOf(scope: Scope, day: string) {
  const shops = shopsOf(scope)
  return FIGURES.map(([key, label, unit]) => {
    const value = total(shops, [day], key)
    return {
      key,
      label,
      unit,
      value,
      prev: total(shops, [addDays(day, -1)], key),
      last_week: total(shops, [addDays(day, -7)], key),
    }
  })
}

/** The key figures as texts, compared with the day before. `kpi` has the same as numbers. */
export function metrics(scope: Scope, day: string) {
  const cards = figuresOf(scope, day).map(({ key, label, unit, value, prev }) => {
    // The tone follows the rounded change, so a tiny one counts as flat: from 10000 to 10004 is
    // 0.04%, which rounds to 0. The text carries the sign as a word, hence `Math.abs`.
    const change = percent(value, prev)
    return {
      key,
      label,
      unit,
      value: fmtNum(value),
      compare_text: `比前一天${change < 0 ? '少' : '多'} ${fmtNum(Math.abs(change))}%`,
      tone: change === 0 ? 'flat' : change < 0 ? 'down' : 'up',
    }
  })
  return { scope: scopeName(scope), cards }
}

/** The key figures as numbers, compared with the day before and with last week. */
export const kpi = (scope: Scope, day: string) => ({
  as_of: day,
  scope: scopeName(scope),
  cards: figuresOf(scope, day).map(({ key, label, unit, value, prev, last_week }) => ({
    key,
    label,
    unit,
    value,
    date: day,
    prev_day: prev,
    last_week,
    day_change: percent(value, prev),
    week_change: percent(value, last_week),
  })),
})

/**
 * Figures of the last seven days for the scope as a whole and for its shops. Both go through
 * `statOf`, the total as a nameless shop code with all the shops, so the two have the same shape.
 */
export function shopDays(scope: Scope, day: string, profit: boolean) {
  const statOf = (code: string, name: string, shops: ReturnType<typeof shopsOf>) => {
    // Without the right to see profit the field stays but is null, which keeps it distinct from a
    // real profit of 0.
    const dayRecord = (date: string) => ({
      date,
      pay_amount: total(shops, [date], 'pay_amount'),
      pay_orders: total(shops, [date], 'pay_orders'),
      profit: profit ? total(shops, [date], 'profit') : null,
    })
    // Six days back plus `day` itself makes seven records, oldest first, so index 6 is `day` and
    // index 5 the day before. If the length changes, both indexes have to change too.
    const trend = daysFrom(addDays(day, -6), day).map(dayRecord)
    return { shop_code: code, shop_name: name, latest: trend[6], previous: trend[5], trend }
  }
  const shops = shopsOf(scope)
  return {
    company_name: scope.company?.name ?? '集团（五家）',
    as_of_date: day,
    can_see_profit: profit,
    scope: scopeName(scope),
    total: statOf('', '合计', shops),
    shops: shops.map((shop) => statOf(shop.code, shop.name, [shop])),
    pending: [],
  }
}

/**
 * Starts 29 days back, so that `day` is the thirtieth record. Spreading `false` adds nothing:
 * without the right to see profit the key is absent here, whereas `shopDays` sends null.
 */
export const trend = (scope: Scope, day: string, profit: boolean) => ({
  as_of: day,
  days: 30,
  scope: scopeName(scope),
  can_see_profit: profit,
  series: daysFrom(addDays(day, -29), day).map((date) => ({
    date,
    pay_orders: total(shopsOf(scope), [date], 'pay_orders'),
    pay_amount: total(shopsOf(scope), [date], 'pay_amount'),
    new_buyers: total(shopsOf(scope), [date], 'new_buyers'),
    ad_spend: total(shopsOf(scope), [date], 'ad_spend'),
    ...(profit && { profit: total(shopsOf(scope), [date], 'profit') }),
  })),
})

export function lights({ company }: Scope, day: string) {
  const run = {
    plan_date: addDays(day, 1),
    data_as_of: day,
    run_status_text: '今早 06:20 日跑完成',
  }
  // The answer has two shapes that the client tells apart by `mode`: a summary row per company, or
  // the single lights of one company.
  if (!company)
    return {
      mode: 'all',
      companies: COMPANIES.map((each) => {
        const all = lightsOf(each, day)
        return {
          company_id: each.id,
          company_name: each.name,
          worst: worstOf(all),
          red: countOf(all, 'red'),
          yellow: countOf(all, 'yellow'),
          data_as_of: day,
          run_status_text: run.run_status_text,
        }
      }),
    }
  // Everything that isn't green is an open alert, and the red ones are serious: 9 lights with 2
  // red and 1 yellow give a total of 3, of which 2 are serious.
  const all = lightsOf(company, day)
  return {
    mode: 'company',
    worst: worstOf(all),
    run,
    open_alerts: { total: all.length - countOf(all, 'green'), serious: countOf(all, 'red') },
    lights: all.map(lightWire),
  }
}

/**
 * One notice for each red or yellow light, in the order of companies, shops and sources, not by
 * severity; `overview` in `home.ts` cuts its alerts from the front of this order. `company_id` is
 * the `site` here, but the `id` in `lights`.
 */
export const notices = ({ companies }: Scope, day: string) =>
  companies.flatMap((company) =>
    lightsOf(company, day)
      .filter(({ color }) => color !== 'green')
      .map(({ shop, name, color, note }) => ({
        company_id: company.site,
        company_name: company.name,
        shop_code: shop.code,
        shop_name: shop.name,
        text: `${shop.name}的${name}数据停了：${note}`,
        level: color === 'red' ? 'danger' : 'warn',
        link_path: '/td/quality/0',
      })),
  )

/**
 * Three fixed tasks with falling scores of 90, 78 and 66, the first marked as top. `total`,
 * `top_n` and `group_counts` are written by hand, so they have to be changed together with the
 * items.
 */
export const todayTodo = (scope: Scope, day: string) => ({
  as_of: day,
  total: 3,
  offset: 0,
  limit: 200,
  top_n: 3,
  text_source: 'ai',
  workbench_path: '/td/overview/1',
  scope: scopeName(scope),
  items: [
    ['today', '催发货', '先发快超时的订单', '离平台承诺时间不到 4 小时'],
    ['today', '补货', '给快断货的商品下采购单', '最少的一款只够卖 3 天'],
    ['week', '客户', '回访一个月没下单的老客户', '上个月他们带来两成订单'],
  ].map(([group, kind_text, title, reason], index) => ({
    rank: index + 1,
    score: 90 - index * 12,
    title,
    reason,
    kind: 'todo',
    kind_text,
    link_path: '/go/todo',
    company_id: scope.company?.site ?? null,
    company_name: scope.company?.name ?? null,
    top: index === 0,
    text_source: 'ai',
    group,
    urgency_text: group === 'today' ? '今天办' : '本周办',
  })),
  group_counts: { today: 2, week: 1, later: 0 },
  digest: digestOf(scope),
})

/**
 * Depends on the chosen company alone, not on the day. Its text also serves as the headline of two
 * sections in `home.ts`.
 */
export const digestOf = ({ company }: Scope) => ({
  state: 'ok',
  available: true,
  text_source: 'ai',
  summary_text: `${company?.name ?? '五家公司'}今天先把快超时的订单发出去，再给断货的商品下单；下午回访老客户。`,
})

/**
 * Compares payments with the same weekday a week earlier, not with the day before: 8000 after
 * 10000 gives -20, written as 20% less.
 */
function summaryOf(scope: Scope, day: string) {
  const figure = (key: Figure, date = day) => total(shopsOf(scope), [date], key)
  const change = percent(figure('pay_amount'), figure('pay_amount', addDays(day, -7)))
  const than = `比上周同一天${change < 0 ? '少' : '多'} ${fmtNum(Math.abs(change))}%`
  return `付款 ${fmtMoney(figure('pay_amount'))}，${than}；推广花了 ${fmtMoney(figure('ad_spend'))}。`
}

export const reportOf = (scope: Scope, day: string) => ({
  report_date: day,
  title: `${scope.company?.name ?? '集团'}经营日报`,
  summary: summaryOf(scope, day),
  link_path: '/ribao/',
})
