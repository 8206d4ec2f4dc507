/** What a person should deal with today: what is late, what is due, what they have not read. */
import { shallowReactive } from 'vue'
import { kept, obj } from '../../../core/tools/readers'
import type { Timers } from '../../../core/tools/timers'
import { createTurn } from '../../../core/tools/turn'
import type { Turn } from '../../../core/tools/turn'
import type { ApiResult } from '../../../shared/records'
import { overdueWindows } from '../../areas/plans/shared/overdue_windows'
import type { planApi } from '../../areas/plans/shared/plan_api'
import type { Api } from '../../base/requests/api'
import { readPlanItem } from './items'
import type { PlanItem } from './items'
import type { Reminder } from './reminders'
import { createTicks } from './ticks'
import { fetchUnread, INCOMPLETE } from './unread'

/** While the drawer stays open, the long look back is taken only now and then. */
const OVERDUE_EVERY_MS = 5 * 60_000

export interface TodayDeps {
  readonly api: Pick<Api, 'get'>
  readonly plan: Pick<typeof planApi, 'today' | 'setTaskStatus'>
  readonly now: () => number
  readonly timers: Timers
  readonly complain: (text: string) => void
}

export interface TodayState {
  /** The time that days and tones are told by. */
  now: number
  todayItems: readonly PlanItem[] | null
  todoError: string | null
  overdueItems: readonly PlanItem[] | null
  overdueError: string | null
  unread: readonly Reminder[] | null
  unreadError: string | null
}

/** The items of an answer, or why there are none. */
function itemsOf({ ok, data, error }: ApiResult): readonly PlanItem[] | string {
  const items = obj(data)?.items
  if (!ok) return error ?? ''
  return Array.isArray(items) ? kept(items, readPlanItem) : INCOMPLETE
}

const without = (items: readonly PlanItem[] | null, id: number) =>
  items && items.filter((item) => item.id !== id)

export function createToday({ api, plan, now, timers, complain }: TodayDeps) {
  const state = shallowReactive<TodayState>({
    now: now(),
    todayItems: null,
    todoError: null,
    overdueItems: null,
    overdueError: null,
    unread: null,
    unreadError: null,
  })
  const ticks = createTicks({
    setTaskStatus: plan.setTaskStatus,
    timers,
    complain,
    onGone(id) {
      state.todayItems = without(state.todayItems, id)
      state.overdueItems = without(state.overdueItems, id)
    },
  })
  const todayTurn = createTurn()
  const overdueTurn = createTurn()
  const unreadTurn = createTurn()
  let overdueAt = -Infinity

  /** Asks while no row moves, so that no list changes under one; null for an overtaken answer. */
  async function askAtRest<T>(turn: Turn, ask: () => Promise<T>): Promise<T | null> {
    const mine = turn.next()
    for (;;) {
      await ticks.atRest()
      if (!turn.isCurrent(mine)) return null
      const before = ticks.begun()
      const answer = await ask()
      if (!turn.isCurrent(mine)) return null
      if (ticks.begun() === before) return answer
    }
  }

  async function loadToday() {
    const items = await askAtRest(todayTurn, async () => itemsOf(await plan.today()))
    if (items === null) return
    state.todoError = typeof items === 'string' ? items : null
    if (typeof items !== 'string') state.todayItems = items
  }

  const askOverdue = () => {
    overdueAt = now()
    const ask = async (days: object) =>
      itemsOf(await api.get('/api/plan/tasks', { ...days, status: 'pending' }))
    return Promise.all(overdueWindows(overdueAt).map(ask))
  }

  async function loadOverdue() {
    const answers = await askAtRest(overdueTurn, askOverdue)
    if (answers === null) return
    state.overdueItems = answers.flatMap((items) => (typeof items === 'string' ? [] : items))
    state.overdueError = answers.find((items) => typeof items === 'string') ?? null
  }

  async function loadUnread() {
    const mine = unreadTurn.next()
    const reminders = await fetchUnread(api)
    if (!unreadTurn.isCurrent(mine)) return
    const failed = typeof reminders === 'string'
    state.unread = failed ? null : reminders
    state.unreadError = failed ? reminders : null
  }

  /** The drawer was opened, or stands open while there may be something new. */
  async function refresh(opened: boolean) {
    state.now = now()
    const overdue = opened || state.now - overdueAt >= OVERDUE_EVERY_MS
    await Promise.all([loadToday(), overdue && loadOverdue(), loadUnread()])
  }

  return Object.freeze({ state, ticks, refresh, loadToday, loadOverdue, loadUnread })
}

export type Today = ReturnType<typeof createToday>
