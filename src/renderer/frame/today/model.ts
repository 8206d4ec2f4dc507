/** The model of the today drawer: overdue plan items, today's plan items and unread reminders. */
import { shallowReactive } from 'vue'
import type { Timers } from '../../../core/tools/timers'
import type { PlanApi } from '../../areas/plans/shared/plan_api'
import { createLoad } from '../../base/model_kit/load'
import type { LoadContext } from '../../base/model_kit/load'
import { failed } from '../../base/model_kit/load_result'
import type { LoadResult } from '../../base/model_kit/load_result'
import type { Api } from '../../base/requests/api'
import { createCompletions } from './completions'
import { fetchDue, fetchOverdue, fetchUnread } from './requests'
import type { Items } from './requests'

/** An open drawer reloads the overdue items at most this often: it takes several requests. */
const OVERDUE_EVERY_MS = 5 * 60_000

export interface TodayDeps {
  readonly api: Pick<Api, 'get'>
  readonly plan: Pick<PlanApi, 'today' | 'tasks' | 'setTaskStatus'>
  readonly now: () => number
  readonly timers: Timers
  readonly showError: (text: string) => void
  /** Whether the pointer is over the plan items. */
  readonly isHovered: () => boolean
}

export function createToday({ api, plan, now, timers, showError, isHovered }: TodayDeps) {
  /** The time of the last refresh, which decides whether a row is shown as overdue. */
  const state = shallowReactive({ now: now() })
  let overdueAt = -Infinity

  const due = createLoad({
    ask: (_, reading) => askWhenIdle(reading, () => fetchDue(plan)),
  })
  const overdue = createLoad({
    ask: (_, reading) =>
      askWhenIdle(reading, () => {
        overdueAt = now()
        return fetchOverdue(plan, overdueAt)
      }),
  })
  const unread = createLoad({ ask: () => fetchUnread(api) })

  const ticks = createCompletions({
    setTaskStatus: plan.setTaskStatus,
    timers,
    showError,
    isHovered,
    removeItem(id) {
      for (const load of [due, overdue])
        load.change((items) => items.filter((item) => item.id !== id))
    },
  })

  /**
   * Sends the request only once no completed item can be undone any more, as reloading would remove
   * the item's row. Repeats the request if another item is completed meanwhile.
   */
  async function askWhenIdle({ isCurrent }: LoadContext, ask: () => Promise<LoadResult<Items>>) {
    for (;;) {
      await ticks.whenIdle()
      if (!isCurrent()) return failed('')
      const before = ticks.startedCount()
      const response = await ask()
      if (ticks.startedCount() === before) return response
    }
  }

  /**
   * Reloads the lists. `opened` means that the drawer has just been opened: the overdue items are
   * then reloaded in any case.
   */
  async function refresh(opened: boolean) {
    state.now = now()
    const reloadsOverdue = opened || state.now - overdueAt >= OVERDUE_EVERY_MS
    await Promise.all([due.load(), reloadsOverdue && overdue.load(), unread.load()])
  }

  return Object.freeze({ state, due, overdue, unread, ticks, refresh })
}

export type Today = ReturnType<typeof createToday>
