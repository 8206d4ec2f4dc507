/** The dashboard's data from the latest responses. */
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
  /** The blocks of the second request while it is running, each as `company:name`. */
  blockLoading: readonly string[]
  /** The last day covered by the data. */
  asOf: string | null
  loading: boolean
  /** Why the last load failed or was incomplete; otherwise null. */
  stale: DashboardResponse['problem']
  /** The time of the last complete load for the current filters; null if there was none. */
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

/** The current data. Replace objects and arrays as a whole: changes inside them aren't reactive. */
export const v4 = shallowReactive(initial())

/** Whether the service has a dashboard (`homeOn`), and whether that is known yet. */
export const v4Home = shallowReactive({ homeOn: false, homeKnown: false })

export const homeState = shallowReactive({
  /**
   * Whether the service has a home page; null until known. Not reset when another person logs in,
   * as it is the same for everybody.
   */
  available: null as boolean | null,
})

registerReset(() => {
  Object.assign(v4, initial())
  Object.assign(v4Home, { homeOn: false, homeKnown: false })
})

export type DashboardRole = 'hq' | 'boss' | 'operator'

/** The role in which a person sees the dashboard; null for people who have no dashboard. */
export function dashboardRoleOf(me: Me | null): DashboardRole | null {
  const role = tdRoleOf(me)
  return role === 'admin' ? null : role
}

/** The analysis site's code of the current company. Only head office can select another one. */
export function currentCid(): string {
  const { me } = store.auth
  const role = dashboardRoleOf(me)
  if (role === null) return 'group'
  if (role === 'hq') return tdView.company
  return fenxiCompanyOf(companyIdOf(me)) || v4.companies[0]?.id || 'group'
}

/** `company` is the company's id in the OA service or its code on the analysis site. */
export const dashboardBlock = (name: string, company = currentCid()) =>
  blockOf(v4.blocks, fenxiViewOf(company), name)

export const dashboardRange = (company = currentCid()) =>
  rangeOf(dashboardBlock('kpi_range', company))

/** Why a block has nothing to show; null if it has data or hasn't been loaded yet. */
export function dashboardGap(name: string): string | null {
  const block = dashboardBlock(name)
  if (block === undefined || blockData(block) !== null) return null
  return block.message || (block.state === 'forbidden' ? '没有权限查看' : '暂时没有数据')
}
