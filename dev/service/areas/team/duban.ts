import { isoDate } from '../../../../src/core/tools/days'
import { kept, whole } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { createChance, seedOf } from '../../data/chance'
import { daysFrom } from '../../data/sales'
import { colleagueOf } from '../../data/staff'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { scopeOf } from '../../scope'
import { DAY } from '../../time'
import { isEnded } from '../tasks/todo'
import type { Todo } from '../tasks/todo'
import type { TodoBook } from '../tasks/todo_book'
import { createDubanBoard } from './duban_board'

const share = (numerator: number, denominator: number) => ({
  numerator,
  denominator,
  ratio: denominator === 0 ? null : numerator / denominator,
})

/** Supervision: what bosses and head office see of everybody's work, and how they nudge. */
export function createDubanRoutes(now: () => number, book: TodoBook): Routes<Call> {
  const { isLate, itemOf, workOf, personOf, endedThisWeek, board } = createDubanBoard(now, book)

  function scorecard(call: Call) {
    const work = workOf(call)
    return [...new Set(work.map(({ company }) => company))].flatMap((company) =>
      (['must', 'week'] as const).map((tier) => {
        const rows = work.filter((todo) => todo.company === company && todo.tier === tier)
        return {
          company_id: company,
          category: 'task',
          tier,
          activated: company !== 'SH02',
          flow_off: false,
          assigned_to_person: share(rows.filter(({ owner }) => owner).length, rows.length),
          fill_rate: share(rows.filter(({ trail }) => trail.length > 0).length, rows.length),
          false_report_rate: share(0, rows.filter(isEnded).length),
          unclaimed_48h: share(rows.filter(({ owner }) => !owner).length, rows.length),
        }
      }),
    )
  }

  function personDaily(call: Call) {
    workOf(call)
    const { query } = call
    const [from, to] = [isoDate(query.get('from')), isoDate(query.get('to'))]
    if (!from || !to || from > to) throw new Refusal(400, '所选日期不合法')
    return daysFrom(from, to)
      .reverse()
      .flatMap((day) =>
        scopeOf(call).companies.map(({ id }) => {
          const { id: person_id, name } = colleagueOf('operator', id)
          const chance = createChance(seedOf(id + day))
          const received = chance.whole(2, 9)
          const completed = chance.whole(1, received)
          return {
            day,
            company_id: id,
            person_id,
            person_name: name,
            activated: true,
            received,
            completed,
            filled: completed,
            overdue: received - completed > 3 ? 1 : 0,
            first_report_avg_minutes: chance.whole(18, 190),
          }
        }),
      )
  }

  return {
    'GET /api/plan/duban/summary': ({ viewer }) => {
      const open = book.open(viewer)
      const mine = open.filter((todo) => book.isMine(viewer, todo))
      const leads = book.supervises(viewer)
      return {
        mine: mine.length,
        mine_new: mine.filter(({ createdAt }) => createdAt > now() - DAY).length,
        mine_overdue: mine.filter(isLate).length,
        check: leads ? open.filter(({ status }) => status === 'check').length : null,
        team_overdue: leads ? open.filter(isLate).length : null,
      }
    },

    'GET /api/plan/duban/mine': ({ viewer }) => ({
      items: book
        .open(viewer)
        .filter((todo) => book.isMine(viewer, todo))
        .map((todo) => itemOf(viewer, todo)),
    }),

    'GET /api/plan/duban/board': board,

    'GET /api/plan/duban/person/:id': (call, id) => {
      const own = personOf(workOf(call), Number(id))
      const wire = (todo: Todo) => itemOf(call.viewer, todo)
      return {
        items: own.filter((todo) => !isEnded(todo)).map(wire),
        closed: own.filter(endedThisWeek).map(wire),
      }
    },

    'GET /api/plan/duban/scorecard': (call) => ({ data: scorecard(call) }),

    'GET /api/plan/duban/person-daily': (call) => ({ data: personDaily(call) }),

    'POST /api/plan/duban/nudge': (call) => {
      const work = workOf(call)
      const asked = kept(call.body.ids, whole)
      const nudged = work.filter(
        (todo) => asked.includes(todo.id) && book.mayDo(call.viewer, todo, 'nudge'),
      )
      for (const { id } of nudged) book.act(call.viewer, String(id), 'nudge', {})
      const skipped = asked.filter((id) => !nudged.some((todo) => todo.id === id))
      return { nudged: nudged.length, skipped: skipped.map((id) => ({ id })) }
    },
  }
}
