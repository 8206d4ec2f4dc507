/** The dashboard's data, as the service last answered them. */
import { shallowReactive } from 'vue'
import { fenxiCompanyOf, fenxiViewOf } from '../../../../core/companies'
import type { Me } from '../../../../shared/records'
import { registerReset } from '../../../base/resets'
import { companyIdOf, tdRoleOf } from '../../../base/roles'
import { store } from '../../../base/store'
import { tdView } from '../../../base/top_bar_state/td_view'
import { blockData, blockOf, rangeOf } from './dashboard_blocks'
import type { CompanyBlocks } from './dashboard_blocks'
import type { Company, DashboardResponse } from './dashboard_response'

interface Dashboard {
  companies: readonly Company[]
  blocks: CompanyBlocks
  /** Blocks on their way, each as its company, a colon and its name. */
  blockLoading: readonly string[]
  /** The day that the data reaches. */
  asOf: string | null
  loading: boolean
  /** Why the last load brought nothing new. */
  stale: DashboardResponse['problem']
  /** When everything last came in. */
  okAt: string | null
}

const initial = (): Dashboard => ({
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
export const v4Home = shallowReactive({ homeOn: false, homeKnown: false })

export const homeState = shallowReactive({
  /** Whether the service has a home page; it says so to one person, and the next can count on it. */
  available: null as boolean | null,
})

registerReset(() => {
  Object.assign(v4, initial())
  Object.assign(v4Home, { homeOn: false, homeKnown: false })
})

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

/** `company` is the id that screens know, here as in all that reads the dashboard. */
export const dashboardBlock = (name: string, company = currentCid()) =>
  blockOf(v4.blocks, fenxiViewOf(company), name)

export const dashboardRange = (company = currentCid()) =>
  rangeOf(dashboardBlock('kpi_range', company))

/** Why a block has nothing to show; null while it has, and before it was asked for. */
export function dashboardGap(name: string): string | null {
  const block = dashboardBlock(name)
  if (block === undefined || blockData(block) !== null) return null
  return block.message || (block.state === 'forbidden' ? '没有权限查看' : '暂时没有数据')
}
