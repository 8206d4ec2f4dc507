import { addDays } from '../../../../src/core/tools/days'
import { fmtNum } from '../../../../src/core/tools/numbers'
import type { Rec } from '../../../../src/core/tools/readers'
import type { Shop } from '../../data/companies'
import { CUSTOMERS, GOODS } from '../../data/filler'
import type { Random } from '../../data/random'
import { daysFrom, total } from '../../data/sales'
import type { Figure } from '../../data/sales'

/** The shops and the day that an answer covers. */
export interface Scope {
  readonly name: string
  readonly shops: readonly Shop[]
  /** The last day with data. */
  readonly day: string
  readonly seesProfit: boolean
  readonly random: Random
}

export const yuan = (amount: number) => `¥${fmtNum(Math.round(amount))}`

const signed = (now: number, before: number) => {
  const rate = before === 0 ? 0 : ((now - before) / Math.abs(before)) * 100
  return `${rate < 0 ? '−' : '+'}${Math.abs(rate).toFixed(1)}%`
}

/** The sum of the last seven days, and of the seven days before. */
export function weeksOf({ shops, day }: Scope, figure: Figure) {
  const sum = (from: number, to: number) =>
    total(shops, daysFrom(addDays(day, -from), addDays(day, -to)), figure)
  const [now, before] = [sum(6, 0), sum(13, 7)]
  return { now, before, fell: now < before, change: signed(now, before) }
}

export const shortDay = (day: string) => day.slice(5)

/** The number of a source: K for key figures or C for charts, and the day, such as K-0301. */
const sourceOf = (kind: 'K' | 'C', { day }: Scope) => `${kind}-${shortDay(day).replace('-', '')}`

const VALUE = { direction: null, value_kind: 'level' }
const CHANGE = { direction: 'higher_better', value_kind: 'change' }

/** The table of key figures, which the client shows above the text. */
export function keyFigures(scope: Scope): Rec {
  const row = (name: string, figure: Figure, write: (value: number) => string) => {
    const { now, before, change } = weeksOf(scope, figure)
    return [name, write(now), write(before), change]
  }
  return {
    kind: 'table',
    ref: sourceOf('K', scope),
    title: '关键数',
    columns: ['指标', '近 7 天', '前 7 天', '变化'],
    column_meta: [null, VALUE, VALUE, CHANGE],
    rows: [
      ...(scope.seesProfit ? [row('扣推广后利润（发货口径）', 'profit', yuan)] : []),
      row('发货订单', 'ship_orders', fmtNum),
      row('发货金额', 'ship_amount', yuan),
      ...(scope.seesProfit ? [] : [['新增代发（拆分缺数）', '缺数', '缺数', '']]),
    ],
    note: '按发货日统计，退款在发生当天扣除。',
  }
}

/** A line chart of the last 14 days. */
export function trend(scope: Scope, title: string, figure: Figure): Rec {
  const days = daysFrom(addDays(scope.day, -13), scope.day)
  const data = days.map((day) => Math.round(total(scope.shops, [day], figure)))
  return {
    kind: 'chart',
    ref: sourceOf('C', scope),
    title: `近 14 天${title}（元）`,
    chart: { type: 'line', labels: days.map(shortDay), series: [{ name: title, data }] },
  }
}

/** A bar chart that compares the last seven days of each shop with the seven before. */
export function byShop(scope: Scope, title: string, figure: Figure): Rec {
  const weeks = scope.shops.map((shop) => weeksOf({ ...scope, shops: [shop] }, figure))
  const series = (name: string, week: 'now' | 'before') => ({
    name,
    data: weeks.map((sums) => Math.round(sums[week])),
  })
  return {
    kind: 'chart',
    ref: `${sourceOf('C', scope)}-S`,
    title: `各店${title}（元）`,
    chart: {
      type: 'bar',
      labels: scope.shops.map(({ name }) => name),
      series: [series('前 7 天', 'before'), series('近 7 天', 'now')],
    },
  }
}

/** Picks up to `size` different entries at random. */
function someOf<T>(random: Random, all: readonly T[], size: number) {
  const remaining = [...all]
  return Array.from({ length: Math.min(size, remaining.length) }, () => {
    const picked = random.pick(remaining)
    remaining.splice(remaining.indexOf(picked), 1)
    return picked
  })
}

/**
 * Sample rows about randomly chosen names, each with its own source number. `write` returns the
 * other fields of a row.
 */
function rowsOf<Row>(
  { random, shops }: Scope,
  names: readonly string[],
  size: number,
  write: (at: number, shop: Shop) => Row,
) {
  const first = random.integer(1000, 8000)
  return someOf(random, names, size).map((name, at) => {
    const shop = random.pick(shops)
    return { source: `E-${String(first + at)}`, name, shop: shop.name, ...write(at, shop) }
  })
}

/** Regular customers who have stopped ordering. */
export const quietCustomers = (scope: Scope, size: number) =>
  rowsOf(scope, CUSTOMERS, size, (at) => {
    const { random } = scope
    const every = random.integer(8, 16)
    return {
      amount: Math.round(7600 / (at + 1.4)) + random.integer(0, 300),
      every,
      silent: every + random.integer(6, 20),
      advice: random.pick(['问是否缺货', '报新价格', '问保温餐盒是否还要', '寄新品样品']),
    }
  })

/** Products with a high return rate. */
export const returnedGoods = (scope: Scope, size: number) =>
  rowsOf(scope, GOODS, size, (at) => {
    const { random } = scope
    const sold = random.integer(120, 900)
    return {
      sold,
      share: 17 - at * 1.6 + random.integer(0, 9) / 10,
      stock: random.integer(60, 1400),
      why: random.pick(['运输压坏', '比图片上薄', '尺寸和描述不符', '颜色发错']),
    }
  })

const CAMPAIGNS = ['冬季场', '新品起量', '老客召回', '搜索词精投', '活动预热', '同行拦截', '清仓']

/** Advertising campaigns, the most expensive first. */
export const campaigns = (scope: Scope, size: number) =>
  rowsOf(scope, CAMPAIGNS, size, (at, shop) => {
    const { random } = scope
    const spent = Math.round(
      weeksOf({ ...scope, shops: [shop] }, 'ad_spend').now * (0.4 / (at + 1)),
    )
    const back = random.integer(12, 46) / 10
    const change = random.integer(-180, 240) / 10
    return { spent, back, change }
  }).sort((one, other) => other.spent - one.spent)
