/**
 * The view that the top bar sets and every screen follows, with the dashboard data behind it.
 * Screens read `tdView` and reload when its `key` changes; only the top bar changes it.
 */
import { computed, reactive, readonly, shallowReactive } from 'vue'
import { fenxiCompanyOf } from '../../../core/companies'
import type { Me } from '../../../shared/records'
import { caliberParam, caliberWordOf, metricOf } from './calibers'
import type { CaliberKind, OrderMetric } from './calibers'
import type { Company, DashboardAnswer } from './dashboard_answer'
import { blockData, blockOf, rangeOf } from './dashboard_blocks'
import type { CompanyBlocks } from './dashboard_blocks'
import { recall, remember } from './page_memory'
import { periodLabelOf, prevPeriodLabelOf, TOP_PERIODS } from './periods'
import type { TopPeriod } from './periods'
import { registerReset } from './resets'
import { companyIdOf, tdRoleOf } from './roles'
import { store } from './store'

const CALIBER_KEY = 'oa_td_caliber_v2'

interface Dashboard {
  /** The company that head office picked; null is the whole group. */
  pick: string | null
  shop: string | null
  orderMetric: OrderMetric
  period: TopPeriod
  companies: readonly Company[]
  blocks: CompanyBlocks
  /** Blocks on their way, each as its company, a colon and its name. */
  blockLoading: readonly string[]
  /** The day that the data reaches. */
  asOf: string | null
  loading: boolean
  /** Why the last load brought nothing new. */
  stale: DashboardAnswer['problem']
  /** When everything last came in. */
  okAt: string | null
}

const initial = (): Dashboard => ({
  pick: null,
  shop: null,
  orderMetric: metricOf(recall(CALIBER_KEY)),
  period: '7d',
  companies: [],
  blocks: {},
  blockLoading: [],
  asOf: null,
  loading: false,
  stale: null,
  okAt: null,
})

/** Its records and lists are replaced as a whole, never edited in place. */
export const v4 = shallowReactive(initial())

/** Whether the service has a dashboard at all, once that is known. */
export const v4Shell = shallowReactive({ homeOn: false, homeKnown: false })

export function resetV4() {
  Object.assign(v4, initial())
  Object.assign(v4Shell, { homeOn: false, homeKnown: false })
}
registerReset('dashboard', resetV4)

export const tdView = readonly(
  reactive({
    company: computed(() => v4.pick ?? 'group'),
    shop: computed(() => v4.shop ?? ''),
    caliber: computed(() => v4.orderMetric),
    period: computed(() => v4.period),
    /** Changes whenever one of the others does. */
    key: computed(() => JSON.stringify([v4.pick, v4.shop, v4.orderMetric, v4.period])),
  }),
)

/** Another company has other shops, so the chosen one goes. */
export function setTdCompany(company: string) {
  v4.pick = company === 'group' ? null : company
  v4.shop = null
}

export function setTdShop(shop: string) {
  v4.shop = shop || null
}

export function setTdCaliber(metric: OrderMetric) {
  v4.orderMetric = metric
  remember(CALIBER_KEY, caliberParam(metric))
}

export function setTdPeriod(period: string) {
  v4.period = TOP_PERIODS.find((each) => each === period) ?? v4.period
}

export type DashboardRole = 'hq' | 'boss' | 'operator'

/** As whom a person sees the dashboard; administrators have none. */
export function dashboardRoleOf(me: Me | null): DashboardRole | null {
  const role = tdRoleOf(me)
  return role === 'admin' ? null : role
}

/** The analysis code of the company in view: picked by head office, everybody else's own. */
export function currentCid(): string {
  const { me } = store.auth
  const role = dashboardRoleOf(me)
  if (role === null) return 'group'
  if (role === 'hq') return tdView.company
  return fenxiCompanyOf(companyIdOf(me)) || v4.companies[0]?.id || 'group'
}

export const homeBlock = (name: string, company = currentCid()) => blockOf(v4.blocks, company, name)

export const homeRange = (company = currentCid()) => rangeOf(homeBlock('kpi_range', company))

/** Why a block has nothing to show; null while it has, and before it was asked for. */
export function homeGap(name: string): string | null {
  const block = homeBlock(name)
  if (block === undefined || blockData(block) !== null) return null
  return block.message || (block.state === 'forbidden' ? '没有权限查看' : '暂时没有数据')
}

/** A word such as "发货订单" for the caliber in view. */
export const caliberWord = (kind: CaliberKind): string => caliberWordOf(kind, v4.orderMetric)

export const periodWord = (which: 'cur' | 'prev' = 'cur'): string =>
  which === 'prev' ? prevPeriodLabelOf(v4.period) : periodLabelOf(v4.period)
