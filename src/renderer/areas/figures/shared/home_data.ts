/** The home page's data, as the service last answered them. A failure leaves what was known. */
import { shallowReactive } from 'vue'
import { createTurn } from '../../../../core/tools/turn'
import type { ApiResult } from '../../../../shared/records'
import { api } from '../../../base/requests/api'
import type { Params } from '../../../base/requests/api'
import { registerReset } from '../../../base/resets'
import { tdRoleOf } from '../../../base/roles'
import type { TdRole } from '../../../base/roles'
import { store } from '../../../base/store'
import { parseCompanies } from '../home/companies'
import type { HomeCompanies } from '../home/companies'
import { parseHomeToday } from '../home/home_today'
import type { HomeToday } from '../home/home_today'
import { parseHomeV4 } from '../home/home_v4'
import type { HomeV4 } from '../home/home_v4'
import { parseTaskList } from '../home/task_list'
import type { TaskList } from '../home/task_list'
import { currentCid } from './dashboard'

interface HomeData {
  /**
   * Null until an overview has been read, and again after a 404.
   */
  today: HomeToday | null
  loading: boolean
  /**
   * True if the last overview was refused or unreadable. A 404 doesn't count, as it means that
   * there is no home page.
   */
  failed: boolean
  /** The service could not be reached. */
  offline: boolean
  companies: HomeCompanies | null
  v4: HomeV4 | null
  v4Loading: boolean
  v4Failed: boolean
  /** Execution orders: the person's own, those that anybody may claim, and the team's. */
  v4Queue: {
    readonly mine: TaskList | null
    readonly pool: TaskList | null
    readonly team: TaskList | null
  } | null
}

/**
 * Leaves out available, so a reset keeps it. Being a function, it gives a new object for each
 * reset.
 */
const initial = (): HomeData => ({
  today: null,
  loading: false,
  failed: false,
  offline: false,
  companies: null,
  v4: null,
  v4Loading: false,
  v4Failed: false,
  v4Queue: null,
})

/**
 * Only the top-level fields are reactive, so nested values such as v4Queue must be replaced as a
 * whole, not changed in place.
 */
export const homeState = shallowReactive({
  ...initial(),
  /** Whether the service has a home page; it says so to one person, and the next can count on it. */
  available: null as boolean | null,
})

/**
 * Each kind of load has its own turn, so starting one doesn't discard the pending answer of
 * another.
 */
const todayTurn = createTurn()
const v4Turn = createTurn()
const companiesTurn = createTurn()

registerReset(() => {
  // Ends the turns of pending requests. Otherwise a late answer for the previous person would fill
  // the state that is cleared next.
  for (const turn of [todayTurn, v4Turn, companiesTurn]) turn.next()
  Object.assign(homeState, initial())
})

const inView = (): Params => {
  const company = currentCid()
  return company === 'group' ? undefined : { company }
}

/** How many execution orders each queue shows. */
const QUEUE_SHOW = 5
const TEAM_FETCH = 20

export const canSupervise = (role: TdRole | null) => role === 'boss' || role === 'hq'

type ListTodos = (params: Params) => Promise<ApiResult>

async function loadQueue(listTodos: ListTodos, turn: number) {
  // Null stands for a failed request or an unreadable list, which tells the code below to keep the
  // earlier queue.
  const ask = async (limit: number, params: Params) => {
    const { ok, data } = await listTodos({ ai_exec: 'true', limit, ...params })
    return ok ? parseTaskList(data, limit) : null
  }
  // Determined once before the requests, so that the same decision governs both asking for the
  // team's queue and storing it.
  const supervises = canSupervise(tdRoleOf(store.auth.me))
  const [mine, pool, team] = await Promise.all([
    ask(QUEUE_SHOW, { scope: 'mine' }),
    ask(QUEUE_SHOW, { scope: 'pool' }),
    supervises ? ask(TEAM_FETCH, { scope: 'all', status: 'in_progress,blocked' }) : null,
  ])
  // The turn comes from loadSections, so a newer load or a reset makes these queues outdated as
  // well.
  if (!v4Turn.isCurrent(turn)) return
  const before = homeState.v4Queue
  // Each queue falls back on its own: if pool fails while mine answers, the new mine is stored
  // beside the old pool. The team's queue has no fallback for someone who may not supervise, so a
  // list from an earlier role disappears.
  homeState.v4Queue = Object.freeze({
    mine: mine ?? before?.mine ?? null,
    pool: pool ?? before?.pool ?? null,
    team: supervises ? (team ?? before?.team ?? null) : null,
  })
}

async function loadSections(listTodos: ListTodos) {
  const mine = v4Turn.next()
  homeState.v4Loading = true
  // Not awaited, so slow queues don't delay the sections or hold up v4Loading.
  void loadQueue(listTodos, mine)
  const { ok, status, data } = await api.get('/api/home/v4', inView())
  // An outdated load must not even clear v4Loading, which by now belongs to the newer load.
  if (!v4Turn.isCurrent(mine)) return
  const v4 = ok ? parseHomeV4(data) : null
  homeState.v4Loading = false
  homeState.v4Failed = v4 === null && status !== 404
  // A 404 clears the sections, since v4 is null then. After other failures the earlier sections
  // stay.
  if (v4 !== null || status === 404) homeState.v4 = v4
}

/** Takes the request for execution orders, which belong to another area. */
export async function loadHome(listTodos: ListTodos) {
  const mine = todayTurn.next()
  homeState.loading = true
  void loadSections(listTodos)
  const { ok, status, data } = await api.get('/api/home/today', inView())
  if (!todayTurn.isCurrent(mine)) return
  const today = ok ? parseHomeToday(data) : null
  const isOff = status === 404
  homeState.loading = false
  homeState.failed = today === null && !isOff
  homeState.offline = today === null && status === 0
  // The flags are already set here. After a 500, for example, failed is true while the earlier
  // overview and available stay as they were.
  if (today === null && !isOff) return
  homeState.today = today
  homeState.available = !isOff
}

/**
 * Covers all companies, so the selected one isn't sent. Unlike the overview, a failure here clears
 * the earlier value.
 */
export async function loadCompanies() {
  const mine = companiesTurn.next()
  const { ok, data } = await api.get('/api/home/companies')
  if (companiesTurn.isCurrent(mine)) homeState.companies = ok ? parseCompanies(data) : null
}
