/** How much of their plans people complete, in total and per person. */
import { weekdayOf } from '../../../../src/core/tools/days'
import { seesAll, viewerOf } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { companyName, COMPANIES } from '../../data/companies'
import type { Person } from '../../data/people'
import { colleagueFrom, staffOf } from '../../data/staff'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { dayOf, isDayBetween, stamp } from '../../time'
import type { DayNotes } from '../plans/day_notes'
import type { PlanStores } from '../plans/plan_stores'
import { taskWire } from '../plans/plan_wire'

/**
 * The plans and notes are passed in, so the figures come from the same stores that the caller uses
 * elsewhere.
 */
export interface TeamStatsDeps {
  readonly now: () => number
  readonly stores: PlanStores
  readonly notes: DayNotes
  /** Creates a person's recurring plan items, and sends the reminders that are due. */
  readonly settle: (viewer: Viewer) => void
}

/** People with fewer tasks than this aren't ranked. */
const ENOUGH = 3

/**
 * Rounds to one decimal: 2 of 3 gives 667 / 10 = 66.7. Null means that there was nothing to
 * measure, which differs from 0 percent.
 */
const percent = (part: number, whole: number) =>
  whole === 0 ? null : Math.round((part / whole) * 1000) / 10

/**
 * Most routes first turn the requested scope into people, which also checks the viewer's rights,
 * and then work out figures or tasks for just those people.
 */
export function createTeamStatsRoutes({ now, stores, notes, settle }: TeamStatsDeps): Routes<Call> {
  const toViewer = (person: Person) => viewerOf(person.role, person.company, colleagueFrom(person))
  // Leaves out head office and platform administrators, so their plans don't count in the figures
  // for a company or for the whole group.
  const team = (company: string | null) =>
    staffOf(company).filter(({ role }) => role !== 'hq' && role !== 'platform_admin')

  // Serves both as the list that the client offers and as the check in `requestedPeople`, so a new
  // scope added here is also permitted there.
  function scopesOf(viewer: Viewer) {
    const company = (id: string) => ({
      key: `company:${id}`,
      label: companyName(id),
      kind: 'company',
    })
    const self = { key: 'self', label: '本人', kind: 'self' }
    if (seesAll(viewer))
      return [
        { key: 'all', label: '全部公司', kind: 'all' },
        ...COMPANIES.map(({ id }) => company(id)),
        self,
      ]
    return viewer.role === 'branch_boss' ? [company(viewer.company), self] : [self]
  }

  /** The people in the scope that the request names. */
  function requestedPeople({ viewer, query }: Call): readonly Person[] {
    const key = query.get('scope')
    // A request without a scope has a null key, which matches no scope, so it is refused too.
    if (!scopesOf(viewer).some((scope) => scope.key === key))
      throw new Refusal(403, '没有权限查看这个范围')
    // Searches all staff instead of `team`, which would leave out viewers from head office.
    if (key === 'self') return staffOf(null).filter(({ id }) => id === viewer.self.id)
    return team(key === 'all' ? null : (key?.replace('company:', '') ?? null))
  }

  function tasksOf(person: Person, { query }: Call) {
    // Must come before the tasks are read, so that recurring items are already there to be
    // counted. Even a plain GET can therefore create tasks and send reminders.
    settle(toViewer(person))
    return stores
      .storeOf(toViewer(person))
      .tasks.filter(({ plan_date }) =>
        isDayBetween(plan_date, query.get('start'), query.get('end')),
      )
  }

  function metricsOf(people: readonly Person[], call: Call) {
    const tasks = people.flatMap((person) => tasksOf(person, call))
    const days = new URLSearchParams({
      from: call.query.get('start') ?? '',
      to: call.query.get('end') ?? '',
    })
    // Entries on days with weekday 0 are dropped, so a note that is missing then doesn't lower
    // `daily_filled_rate`.
    const halves = people
      .flatMap((person) => notes.between(toViewer(person), days).items)
      .filter(({ date }) => weekdayOf(String(date)) !== 0)
    const completed = tasks.filter(({ status }) => status === 'completed').length
    // A pending task planned for today isn't overdue yet. With 10 tasks, 6 completed and 2
    // overdue, the rate is 6 / 8 = 75, and the other 2 count only in `total`.
    const overdue = tasks.filter(
      ({ status, plan_date }) => status === 'pending' && plan_date < dayOf(now()),
    ).length
    return {
      completed,
      overdue,
      total: tasks.length,
      on_time_rate: percent(completed, completed + overdue),
      daily_filled_rate: percent(halves.filter(({ filled }) => filled).length, halves.length),
    }
  }

  return {
    'GET /api/team/scopes': ({ viewer }) => ({
      today: dayOf(now()),
      scopes: scopesOf(viewer),
      can_export: seesAll(viewer) || viewer.role === 'branch_boss',
    }),

    'GET /api/team/overview': (call) => ({
      metrics: metricsOf(requestedPeople(call), call),
      generated_at: stamp(now()),
    }),

    'GET /api/team/companies': (call) => {
      const people = requestedPeople(call)
      return {
        items: COMPANIES.filter(({ id }) => people.some(({ company }) => company === id)).map(
          ({ id, name }) => ({ company: { id, name } }),
        ),
      }
    },

    'GET /api/team/members': (call) => {
      const items = requestedPeople(call)
        .map((person) => ({ person: colleagueFrom(person), metrics: metricsOf([person], call) }))
        .sort((a, b) => b.metrics.completed - a.metrics.completed)
      const isEnough = ({ metrics }: (typeof items)[number]) => metrics.total >= ENOUGH
      // Filtering keeps the order by completed tasks, so it has to follow the sort. If the second
      // of three people has only 2 tasks, the ranks are 1, null and 2. People with equal counts
      // still get different ranks.
      const ranked = items.filter(isEnough)
      return {
        items: items.map((item) => ({
          ...item,
          sample_enough: isEnough(item),
          rank: isEnough(item) ? ranked.indexOf(item) + 1 : null,
        })),
      }
    },

    'GET /api/team/members/:id/tasks': (call, id) => {
      // Looks only within the requested scope, so the id of somebody outside it gives "not found".
      const person = requestedPeople(call).find((each) => String(each.id) === id)
      if (!person) throw notFound()
      return {
        items: tasksOf(person, call).map((task) => taskWire(task, now())),
        truncated: false,
      }
    },
  }
}
