/** Loads the dashboard for the filters of the top bar. */
import { createTurn } from '../../../../core/tools/turn'
import { api } from '../../../base/requests/api'
import type { Params } from '../../../base/requests/api'
import { registerReset } from '../../../base/resets'
import { store } from '../../../base/store'
import { caliberParam } from '../../../base/top_bar_state/calibers'
import { tdView } from '../../../base/top_bar_state/td_view'
import {
  currentCid,
  dashboardRoleOf,
  dashboardBlock,
  dashboardRange,
  v4,
  v4Home,
} from './dashboard'
import { withBlocks } from './dashboard_blocks'
import type { Blocks } from './dashboard_blocks'
import { companiesIn, readDashboard } from './dashboard_response'

/** A complete dashboard isn't loaded again within this time. */
const REUSE_MS = 10 * 60_000
const OFFLINE_RETRIES = 2
const OFFLINE_RETRY_MS = 2000

/** The blocks of the first request. They include the shops for the top bar. */
const INITIAL_BLOCKS = ['kpi_range', 'company_ranges', 'ai_brief', 'shops', 'today_top3']
const SECONDARY_BLOCKS = [
  'promo_increment',
  'promo_budget',
  'dist_churn',
  'freshness',
  'feedback',
  'digest',
]

const turn = createTurn()
/** The user and filters for which the current blocks were loaded. */
let view: string | null = null
let running: Promise<void> | null = null
/** The end of the last complete load, as `performance.now()`: the system clock may be changed. */
let completeAt = 0

registerReset(() => {
  turn.next()
  view = null
  running = null
})

const viewKey = () => JSON.stringify([store.auth.me, tdView.key])

const isFresh = () => v4.okAt !== null && performance.now() - completeAt < REUSE_MS

/**
 * Removes the blocks of the previous filters, except the lists of shops: the top bar needs the
 * names while the new data are loading.
 */
function clearView() {
  v4.blocks = Object.fromEntries(
    Object.entries(v4.blocks).map(([company, { shops, all_shops }]) => [
      company,
      { ...(shops && { shops }), ...(all_shops && { all_shops }) },
    ]),
  )
  v4.blockLoading = []
  v4.okAt = null
}

async function ask(params: Params, isLive: () => boolean) {
  const send = () => api.get('/api/home/v4/dashboard', params)
  let result = await send()
  for (let retry = 0; retry < OFFLINE_RETRIES && result.status === 0; retry += 1) {
    await new Promise((done) => setTimeout(done, OFFLINE_RETRY_MS))
    if (!isLive()) break
    result = await send()
  }
  return result
}

/** Loads blocks into `v4`. Returns why the response is incomplete; null if complete or outdated. */
async function loadBlocks(needed: readonly string[], extra: Params, isLive: () => boolean) {
  const requested = currentCid()
  const params = {
    period: tdView.period,
    caliber: caliberParam(tdView.caliber),
    ...(tdView.shop && { shop_code: tdView.shop }),
    ...(requested !== 'group' && { company: requested }),
    ...extra,
  }
  const result = await ask(params, isLive)
  if (!isLive()) return null
  if (result.ok || result.status === 404)
    Object.assign(v4Home, { homeOn: result.ok, homeKnown: true })

  const { company, blocks, problem } = readDashboard(result, requested, needed)
  const { shops } = blocks
  // With a shop filter the service may send only that shop. `all_shops` keeps the full list.
  const all: Blocks = shops && !params.shop_code ? { ...blocks, all_shops: shops } : blocks
  v4.blocks = withBlocks(v4.blocks, company, all)
  v4.companies = companiesIn(blocks.companies) ?? v4.companies
  v4.asOf = dashboardRange(company)?.dataDate ?? dashboardBlock('ai_brief', company)?.asOf ?? null
  return problem
}

async function load(isLive: () => boolean) {
  v4.loading = true
  const first = await loadBlocks([...INITIAL_BLOCKS, 'companies'], {}, isLive)
  if (!isLive()) return
  // An earlier problem is cleared only after the second request has succeeded, too.
  v4.stale = first ?? v4.stale
  v4.loading = false

  const company = currentCid()
  const names = company === 'group' ? SECONDARY_BLOCKS : [...SECONDARY_BLOCKS, 'report']
  v4.blockLoading = names.map((name) => `${company}:${name}`)
  const second = await loadBlocks(names, { block: names.join() }, isLive)
  if (!isLive()) return
  v4.blockLoading = []
  v4.stale = first ?? second
  if (v4.stale !== null) return
  v4.okAt = new Date().toISOString()
  completeAt = performance.now()
}

/** Loads the dashboard unless it is up to date. Calls during a load wait for the same load. */
export async function loadV4() {
  if (dashboardRoleOf(store.auth.me) === null) return
  const key = viewKey()
  if (key !== view) {
    turn.next()
    view = key
    running = null
    clearView()
  }
  if (isFresh()) return
  const mine = turn.now()
  running ??= load(() => turn.isCurrent(mine) && viewKey() === key).finally(() => {
    if (turn.isCurrent(mine)) running = null
  })
  await running
}
