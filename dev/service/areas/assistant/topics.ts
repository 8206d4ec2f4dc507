/** The assistant's sample answers. Each starts with the conclusion and then says what to do. */
import { addDays } from '../../../../src/core/tools/days'
import { fmtNum } from '../../../../src/core/tools/numbers'
import type { Rec } from '../../../../src/core/tools/readers'
import {
  byShop,
  campaigns,
  keyFigures,
  quietCustomers,
  returnedGoods,
  shortDay,
  trend,
  weeksOf,
  yuan,
} from './facts'
import type { Scope } from './facts'

/**
 * `eventsOf` turns this into a stream: `steps` and `skill` first, then the first block, the text,
 * the other blocks and the follow-up questions. `unverified` is not streamed.
 */
export interface Answer {
  /** The steps that are shown while the assistant works, such as "查客户名单：橙溪". */
  readonly steps: readonly string[]
  /**
   * Sent as both the name and the title of the `skill` event.
   */
  readonly skill: string
  /**
   * Markdown. A number in square brackets, such as [E-1234], is the `source` of a sample row.
   */
  readonly text: string
  /**
   * Order matters: the first block is sent before the text, so each topic puts the key figures
   * there.
   */
  readonly blocks: readonly Rec[]
  readonly followups: readonly string[]
  /**
   * What the text or tables state without having checked it. It is empty if nothing is marked that
   * way.
   */
  readonly unverified: readonly string[]
}

interface Topic {
  /** The expert for this topic. A question can also match by its words. */
  readonly expert: string
  /**
   * Has no `g` flag, so repeated calls of `test` keep no position between questions.
   */
  readonly words: RegExp
  readonly answer: (scope: Scope) => Answer
}

const DIRECTED = { direction: 'higher_better', value_kind: 'change' }

const lines = (...texts: readonly string[]) => texts.join('\n')

/**
 * Writes a Markdown table: the header, a row of dashes as wide as the header, then the rows. Two
 * columns give `| --- | --- |` as the second line. Cells are not escaped, so they must not contain
 * a vertical bar or a line break.
 */
const tableOf = (columns: readonly string[], rows: readonly (readonly string[])[]) =>
  [columns, columns.map(() => '---'), ...rows].map((row) => `| ${row.join(' | ')} |`).join('\n')

/**
 * Goes back 13 days, so both ends together make 14 days: the two weeks that `weeksOf` compares.
 * For 2026-03-01 it gives 02-16 至 03-01.
 */
const spanOf = ({ day }: Scope) => `${shortDay(addDays(day, -13))} 至 ${shortDay(day)}`

/**
 * The table takes its `ref` from its first row, or an empty string if there are no customers.
 */
const customerBlock = (customers: ReturnType<typeof quietCustomers>): Rec => ({
  kind: 'table',
  ref: customers[0]?.source ?? '',
  title: '停单的老客户',
  columns: ['编号', '客户', '店铺', '平时每单', '没下单天数', '状态', '建议动作'],
  rows: customers.map((each) => [
    each.source,
    each.name,
    each.shop,
    yuan(each.amount),
    String(each.silent),
    '待联系',
    each.advice,
  ]),
})

function business(scope: Scope): Answer {
  // People who may not see profit get the paid amount instead. The choice carries through to the
  // opening sentence and the trend chart, so neither reveals profit; `keyFigures` makes its own
  // check.
  const [name, figure] = scope.seesProfit
    ? (['扣推广后利润', 'profit'] as const)
    : (['付款金额', 'pay_amount'] as const)
  const { now, before, fell, change } = weeksOf(scope, figure)
  const ads = weeksOf(scope, 'ad_spend')
  // The text names the first two customers and the table shows all four, so text and table agree
  // only because both use this one list. A second call would draw other names. The local name
  // hides the function `customers` within this function.
  const customers = quietCustomers(scope, 4)
  const [first, second] = customers
  // One row is enough, because the text discusses a single product. Its return rate appears again
  // in `unverified`, taken from the same row.
  const [goods] = returnedGoods(scope, 1)
  // The first campaign gets 40% of the last seven days' advertising cost of one randomly picked
  // shop: ¥5,000 there gives ¥2,000. The advertising total in `ads` covers all shops in the scope.
  const [campaign] = campaigns(scope, 1)
  // Builds the table rows by narrowing the scope to one shop at a time. The last column is the
  // change in paid orders, not in the paid amount.
  const shops = scope.shops.map((shop) => {
    const one = { ...scope, shops: [shop] }
    const orders = weeksOf(one, 'pay_orders')
    return [shop.name, fmtNum(orders.now), yuan(weeksOf(one, 'pay_amount').now), orders.change]
  })
  return {
    steps: [
      `查付款订单：${scope.name} · ${spanOf(scope)}`,
      `查推广费用：${String(scope.shops.length)} 家店 · ${spanOf(scope)}`,
      `查退货明细：${scope.name} · ${spanOf(scope)}`,
      '找停单的老客户：最近 60 天',
    ],
    skill: '利润拆解',
    text: lines(
      `${scope.name}近 7 天${name} **${yuan(now)}**，比前 7 天${fell ? '减少' : '增加'} ${yuan(Math.abs(now - before))}（${change}）。先联系停单的老客户，再看推广花在哪。`,
      '',
      '### 钱漏在哪里',
      '',
      `1. ${first?.name ?? ''}、${second?.name ?? ''}没有下单，付款减少 ${yuan((first?.amount ?? 0) + (second?.amount ?? 0))}。他们平均 ${String(first?.every)} 天下一单，最近一次在 ${String(first?.silent)} 天以前。[${first?.source ?? ''}]`,
      `2. 推广费${ads.fell ? '少' : '多'}花 ${yuan(Math.abs(ads.now - ads.before))}，「${campaign?.name ?? ''}」一个计划占了 ${yuan(campaign?.spent ?? 0)}。[${campaign?.source ?? ''}]`,
      `3. 「${goods?.name ?? ''}」退货率升至 ${goods?.share.toFixed(1) ?? ''}%（未核实），原因多是${goods?.why ?? ''}。[${goods?.source ?? ''}]`,
      '',
      '### 先做哪几件事',
      '',
      ...customers.slice(0, 2).map((each) => `- 今天联系**${each.name}**，${each.advice}。`),
      `- 「${campaign?.name ?? ''}」先把日预算降到 ¥300，看三天再定。`,
      `- ${goods?.name ?? ''}先停发，请仓库抽检。`,
      '',
      '### 各店情况',
      '',
      tableOf(['店铺', '付款订单', '付款金额', '订单变化'], shops),
      '',
      `数据来源：平台订单和推广账户，截至 ${scope.day}。`,
    ),
    blocks: [
      keyFigures(scope),
      customerBlock(customers),
      trend(scope, name, figure),
      byShop(scope, '付款金额', 'pay_amount'),
    ],
    followups: ['这几个老客户上次买了什么', '推广费花在哪些词上', '和去年同期比怎么样'],
    unverified: [`退货率 ${goods?.share.toFixed(1) ?? ''}%`],
  }
}

function customers(scope: Scope): Answer {
  // The list keeps the order in which it was drawn, and the text recommends calling its first
  // three in that order. `silent` is `every` plus some more days, so the opening sentence can say
  // that a customer is overdue.
  const quiet = quietCustomers(scope, 9)
  const [first, second, third] = quiet
  const buyers = weeksOf(scope, 'buyers')
  // The pie chart subtracts these from all buyers to get the returning ones, so the two slices add
  // up to the total: 120 buyers with 30 new ones give 90 and 30.
  const fresh = weeksOf(scope, 'new_buyers')
  return {
    steps: [`查下单间隔：${scope.name} · 最近 60 天`, `查客户名单：${scope.name}`],
    skill: '老客户回访',
    text: lines(
      `先联系 **${first?.name ?? ''}**：平时 ${String(first?.every)} 天下一单，这次已经 ${String(first?.silent)} 天没有下单。[${first?.source ?? ''}]`,
      '',
      '### 按这个顺序联系',
      '',
      `1. ${first?.name ?? ''}，${first?.advice ?? ''}。`,
      `2. ${second?.name ?? ''}，${second?.advice ?? ''}。`,
      `3. ${third?.name ?? ''}，${third?.advice ?? ''}。`,
      '',
      `近 7 天有 ${fmtNum(buyers.now)} 个客户下单（${buyers.change}），其中新客户 ${String(fresh.now)} 个。`,
      '',
      '> 连着两次没接电话的，改在平台上留言，别再打。',
    ),
    blocks: [
      keyFigures(scope),
      customerBlock(quiet),
      {
        kind: 'chart',
        ref: 'C-BUYERS',
        title: '近 7 天下单客户（个）',
        chart: {
          type: 'pie',
          labels: ['老客户', '新客户'],
          series: [{ name: '客户', data: [buyers.now - fresh.now, fresh.now] }],
        },
      },
    ],
    followups: ['他们平时多久下一单', '哪些流失的客户值得找回来', '新客户从哪里来'],
    unverified: [],
  }
}

function promotion(scope: Scope): Answer {
  // The text states the direction in words and drops the sign with `change.slice(1)`, so `−4.2%`
  // is written as 减少 4.2%.
  const ads = weeksOf(scope, 'ad_spend')
  // Arrives sorted by cost, and the table keeps that order. A plan that spent ¥2,000 with a return
  // of 1.2 shows ¥2,400 in payments.
  const plans = campaigns(scope, 6)
  // Sorts a copy, because sorting `plans` itself would reorder the table. The lowest return comes
  // first, and in a tie the more expensive plan does, since the sort is stable.
  const worst = [...plans].sort((one, other) => one.back - other.back)[0]
  return {
    steps: [`查推广费用：${scope.name} · ${spanOf(scope)}`, '看推广计划的投产：最近 7 天'],
    skill: '推广诊断',
    text: lines(
      `近 7 天推广花了 **${yuan(ads.now)}**，比前 7 天${ads.fell ? '减少' : '增加'} ${ads.change.slice(1)}。最不划算的「${worst?.name ?? ''}」每花 1 元只带来 ${String(worst?.back)} 元付款，先停它。[${worst?.source ?? ''}]`,
      '',
      '**接下来三天**：',
      '',
      `- 停掉「${worst?.name ?? ''}」，省下的预算先不动；`,
      '- 投产高于 3 的计划每天加 ¥50，直到投产开始下降；',
      '- 每天 10 点看一次，不要一天改几次。',
      '',
      '说明：投产按付款金额算，没有扣退款。',
    ),
    blocks: [
      keyFigures(scope),
      {
        kind: 'table',
        ref: plans[0]?.source ?? '',
        title: '推广计划',
        columns: ['编号', '计划', '店铺', '花费', '带来付款', '投产', '比上周'],
        column_meta: [null, null, null, null, null, null, DIRECTED],
        rows: plans.map((each) => [
          each.source,
          each.name,
          each.shop,
          yuan(each.spent),
          yuan(each.spent * each.back),
          String(each.back),
          `${each.change < 0 ? '−' : '+'}${Math.abs(each.change).toFixed(1)}%`,
        ]),
      },
      byShop(scope, '推广费', 'ad_spend'),
    ],
    followups: ['停掉以后会少多少订单', '哪些词最费钱', '和上周比怎么样'],
    unverified: [],
  }
}

function goods(scope: Scope): Answer {
  // The fourth row leaves its stock empty, to show a table with a missing value. The 2 in the
  // text's last line matches the two entries in `unverified`, so change them together.
  const returned = returnedGoods(scope, 10)
  // The first row has the highest return rate without sorting: the rate falls by 1.6 points per
  // row, while the random part adds less than one point.
  const [worst] = returned
  return {
    steps: [`查商品销售：${scope.name} · 最近 30 天`, `查退货明细：${scope.name} · 最近 30 天`],
    skill: '商品体检',
    text: lines(
      `退货集中在「${worst?.name ?? ''}」：卖出 ${String(worst?.sold)} 件，退回 ${worst?.share.toFixed(1) ?? ''}%，原因多是${worst?.why ?? ''}。[${worst?.source ?? ''}]`,
      '',
      '【先做】',
      '',
      `1. 剩下的 ${fmtNum(worst?.stock)} 件先停发，请仓库抽检。`,
      '2. 改详情页第一屏，把尺寸写在图上。',
      '3. 给最近 7 天的买家补发配件，别等他们来退。',
      '',
      '表中 2 个数未核实',
    ),
    blocks: [
      keyFigures(scope),
      {
        kind: 'table',
        ref: worst?.source ?? '',
        title: '退货多的商品',
        columns: ['编号', '商品', '店铺', '卖出', '退货率', '库存', '主要原因'],
        rows: returned.map((each, at) => [
          each.source,
          each.name,
          each.shop,
          String(each.sold),
          `${each.share.toFixed(1)}%`,
          at === 3 ? '' : fmtNum(each.stock),
          each.why,
        ]),
      },
      trend(scope, '付款金额', 'pay_amount'),
    ],
    followups: ['退货的买家都来自哪家店', '哪几款商品要起量了', '库存还能卖多少天'],
    unverified: ['退货率', '库存'],
  }
}

/**
 * Order decides when several patterns match. A question with both 推广 and 利润, such as why profit
 * after advertising changed, goes to `business` because that entry comes first.
 */
const TOPICS: readonly Topic[] = [
  { expert: 'jingying', words: /利润|经营/, answer: business },
  { expert: 'kehu', words: /客户|代发|下单|订了/, answer: customers },
  { expert: 'tuiguang', words: /推广|广告|投产/, answer: promotion },
  { expert: 'shangpin', words: /商品|退货|库存|动销|补货/, answer: goods },
]

/** Answers on the topic that the question's words match, or else on the expert's topic. */
export function answerTo(question: string, expert: string | null, scope: Scope): Answer {
  // Words come before the expert, so a question about 推广 gets the `promotion` answer even when
  // `kehu` was asked.
  const topic =
    TOPICS.find(({ words }) => words.test(question)) ??
    TOPICS.find((each) => each.expert === expert)
  // Without a match on either words or expert, the general `business` answer is used.
  return (topic?.answer ?? business)(scope)
}
