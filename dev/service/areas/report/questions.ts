/** The weekly questions about each company's figures, and its boss's sample answers. */
import { addDays, daysBetween, mondayOf } from '../../../../src/core/tools/days'
import type { VerificationKind } from '../../../../src/renderer/areas/report/verification/verification_records'
import { COMPANIES } from '../../data/companies'
import type { Company, Shop } from '../../data/companies'
import { createRandom, seedOf } from '../../data/random'
import { daysFrom, total } from '../../data/sales'

export type Values = Readonly<Record<string, number | string | null>>

export interface Question {
  readonly id: number
  readonly week: string
  readonly company: Company
  readonly shop: Shop | null
  readonly kind: VerificationKind
  readonly title: string
  readonly instructions: string
  readonly source: string | null
  readonly from: string
  readonly to: string
  /** The service's own figures; null for a missing one. */
  readonly system: Values
}

type Wording = Pick<Question, 'kind' | 'title' | 'instructions'> & Partial<Question>

const WORDINGS: readonly Wording[] = [
  {
    kind: 'shipment',
    title: '上周发货单数和实付金额',
    instructions: '卖家后台「交易管理 → 已发货」，按发货时间选这七天，各店相加',
  },
  {
    kind: 'promotion',
    title: '上周推广花费',
    instructions: '推广后台「报表 → 总花费」，选这七天，填到分',
    source: '取采集明细到分',
  },
  {
    kind: 'profit',
    title: '上周毛利',
    instructions: 'ERP「利润报表」，按发货口径，亏损填负数',
    source: '退款只算已发货的',
  },
  {
    kind: 'pending_shipment',
    title: '周日晚上还没发的单',
    instructions: '卖家后台首页「等待卖家发货」，周一早上看到的就是这个数',
  },
]
const SHOP_WORDING: Wording = {
  kind: 'shipment',
  title: '旗舰店上周发货',
  instructions: '只看这一家店，其余和第一题一样',
}

const FIRST_WEEK = '2020-01-06'
const PER_WEEK = 100
const PER_COMPANY = 10

function systemOf({ kind }: Wording, shops: readonly Shop[], from: string, to: string): Values {
  const sum = (figure: Parameters<typeof total>[2]) => total(shops, daysFrom(from, to), figure)
  if (kind === 'shipment') return { count: sum('ship_orders'), amount: sum('ship_amount') }
  if (kind === 'promotion') return { amount: sum('ad_spend') }
  if (kind === 'profit') return { amount: sum('profit') }
  const random = createRandom(seedOf(`${shops[0]?.code ?? ''}${to}waiting`))
  return { count: random.integer(4, 48) }
}

/** The promotion data of 墨棠 have stopped, so the service has no figure to compare with. */
const lacksSystem = (company: Company, kind: VerificationKind) =>
  company.name === '墨棠' && kind === 'promotion'

/**
 * The questions that a company gets in a week, about the week before. `isLatest` is set for the
 * current week, the only one in which the service may lack a figure.
 */
export function questionsOf(company: Company, week: string, isLatest: boolean): Question[] {
  const weekAt = (daysBetween(FIRST_WEEK, week) ?? 0) / 7
  const firstId = weekAt * PER_WEEK + COMPANIES.indexOf(company) * PER_COMPANY + 1
  const sunday = addDays(week, -1)
  return [...WORDINGS, SHOP_WORDING].map((wording, at) => {
    const shop = wording === SHOP_WORDING ? (company.shops[0] ?? null) : null
    const from = wording.kind === 'pending_shipment' ? sunday : addDays(week, -7)
    const system = systemOf(wording, shop ? [shop] : company.shops, from, sunday)
    return {
      source: null,
      ...wording,
      id: firstId + at,
      week,
      company,
      shop,
      from,
      to: sunday,
      system: isLatest && lacksSystem(company, wording.kind) ? { amount: null } : system,
    }
  })
}

/** The week and company of a question, decoded from its id. */
export function placeOf(id: number) {
  const week = addDays(FIRST_WEEK, Math.floor(id / PER_WEEK) * 7)
  const company = COMPANIES[Math.floor((id % PER_WEEK) / PER_COMPANY)]
  return company && mondayOf(week) === week ? { week, company } : null
}

const asTyped = (value: number | string | null) =>
  typeof value === 'number' && !Number.isInteger(value) ? value.toFixed(2) : value

/** The share of wrong answers in the weeks before the current one. */
const WRONG = 0.06

/** The boss's sample answer; null if the question is still open. */
export function firstAnswer(question: Question, isLatest: boolean): Values | null {
  const { id, company, kind, system } = question
  if (isLatest && company.name === '素岩') return null
  if (isLatest && company.name === '墨棠' && kind === 'promotion') return { amount: '1860.40' }
  const random = createRandom(seedOf(`answer${String(id)}`))
  const isWrong = isLatest
    ? company.name === '橙溪' && (kind === 'promotion' || kind === 'pending_shipment')
    : random.happens(WRONG)
  const off = isWrong ? random.integer(2, 40) : 0
  return Object.fromEntries(
    Object.entries(system).map(([key, value]) => [
      key,
      asTyped(typeof value === 'number' ? value + off : value),
    ]),
  )
}
