import { validEntries, wholeNumber } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { Refusal, refusalOf } from '../../router'
import type { Routes } from '../../router'
import { DAY } from '../../time'
import { programCheck } from '../tasks/program_check'
import { isEnded } from '../tasks/todo'
import type { TodoStore } from '../tasks/todo_store'
import { createBoard } from './board'
import type { Supervised } from './supervised'

const ACCEPT_MAX = 100

/**
 * Supervision (督办): bosses, head office and administrators see other people's tasks, nudge them and
 * accept their work.
 */
export function createDubanRoutes(
  now: () => number,
  todos: TodoStore,
  supervised: Supervised,
): Routes<Call> {
  const { isLate, itemOf, workOf, endedThisWeek } = supervised

  return {
    'GET /api/plan/duban/summary': ({ viewer }) => {
      const open = todos.open(viewer)
      const mine = open.filter((todo) => todos.isMine(viewer, todo))
      // Viewers who don't supervise get null for the team figures, which differs from a supervisor
      // whose count is 0.
      const leads = todos.supervises(viewer)
      return {
        mine: mine.length,
        mine_new: mine.filter(({ createdAt }) => createdAt > now() - DAY).length,
        mine_overdue: mine.filter(isLate).length,
        check: leads ? open.filter(({ status }) => status === 'check').length : null,
        team_overdue: leads ? open.filter(isLate).length : null,
      }
    },

    'GET /api/plan/duban/mine': ({ viewer }) => ({
      items: todos
        .open(viewer)
        .filter((todo) => todos.isMine(viewer, todo))
        .map((todo) => itemOf(viewer, todo)),
    }),

    'GET /api/plan/duban/board': createBoard(now, supervised),

    'GET /api/plan/duban/person/:id': (call, id) => {
      // An id that isn't a number becomes NaN, which equals no owner, so both lists are empty and
      // no error is raised.
      const own = workOf(call).filter(({ owner }) => owner?.id === Number(id))
      const wire = (todo: (typeof own)[number]) => itemOf(call.viewer, todo)
      return {
        items: own.filter((todo) => !isEnded(todo)).map(wire),
        closed: own.filter(endedThisWeek).map(wire),
      }
    },

    'POST /api/plan/duban/nudge': (call) => {
      // The returned tasks aren't used. The call stands first so that a refusal from `workOf` ends
      // the request before anything is nudged.
      workOf(call)
      const results = validEntries(call.body.ids, wholeNumber).map((id) => ({
        id,
        reason: refusalOf(() => todos.act(call.viewer, String(id), 'nudge', {})),
      }))
      const skipped = results.filter(({ reason }) => reason !== null)
      return { nudged: results.length - skipped.length, skipped }
    },

    /** Accepts only tasks whose automatic check is complete. A person has to look at the others. */
    'POST /api/plan/duban/accept-batch': (call) => {
      const ids = validEntries(call.body.ids, wholeNumber)
      if (ids.length === 0 || ids.length > ACCEPT_MAX)
        throw new Refusal(422, `一次验收 1 到 ${String(ACCEPT_MAX)} 件`)
      // Ids outside the caller's work drop out here, so they never reach `act` and are counted as
      // failed.
      const wanted = workOf(call).filter(({ id }) => ids.includes(id))
      const checked = wanted.filter((todo) => programCheck(todo).check_ready)
      // The filter does the work as well as the counting: each test accepts one task and keeps it
      // if there was no refusal.
      const accepted = checked.filter(
        ({ id }) =>
          refusalOf(() => todos.act(call.viewer, String(id), 'accept', call.body)) === null,
      )
      // With 5 ids, 4 in the caller's work, 3 of them checked and 2 accepted, `skipped` is 4 - 3 =
      // 1. `failed` is 5 - 4 + 3 - 2 = 2: one id outside the work and one refused.
      return {
        accepted: accepted.length,
        skipped: wanted.length - checked.length,
        failed: ids.length - wanted.length + checked.length - accepted.length,
      }
    },
  }
}
