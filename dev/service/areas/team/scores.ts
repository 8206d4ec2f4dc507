/** Statistics on the tasks of companies and people in a period. */
import { isoDate } from '../../../../src/core/tools/days'
import { str } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { createRandom, seedOf } from '../../data/random'
import { daysFrom } from '../../data/sales'
import { workersOf } from '../../data/staff'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { scopeOf } from '../../scope'
import { DAY, dayOf } from '../../time'
import { isEnded } from '../tasks/todo'
import type { Todo } from '../tasks/todo'
import type { Supervised } from './supervised'

/** The company whose staff haven't used the client yet. */
const NOT_ACTIVE = 'SH02'
/**
 * Only a drop with one of these reason codes counts as a false alarm; a drop for another reason
 * doesn't.
 */
const FALSE_ALARMS = ['data_wrong', 'judgment_wrong']

/**
 * Rows are tested first, so a task with both rows and a shop falls under `rows`.
 */
const categoryOf = ({ rows, shop }: Todo) => (rows.length > 0 ? 'rows' : shop ? 'shop' : 'task')

/**
 * The scorecard splits this key at the spaces to get the three parts back, for example `SH02 must
 * shop`. A part that contained a space would shift the ones after it.
 */
const groupOf = (todo: Todo) => [todo.company, todo.tier, categoryOf(todo)].join(' ')

/**
 * Three matches among four tasks give 3, 4 and 0.75. For an empty list the ratio is null, which
 * keeps "no data" apart from a true 0.
 */
const share = (of: readonly Todo[], wanted: (todo: Todo) => boolean) => {
  const numerator = of.filter(wanted).length
  return { numerator, denominator: of.length, ratio: of.length > 0 ? numerator / of.length : null }
}

const isFalseAlarm = ({ closedBy, trail }: Todo) =>
  closedBy === 'drop' &&
  trail.some(({ reason_code }) => FALSE_ALARMS.includes(str(reason_code) ?? ''))

function periodOf({ query }: Call) {
  const [from, to] = [isoDate(query.get('from')), isoDate(query.get('to'))]
  // A missing or unreadable date is refused like a reversed period. Equal dates pass, so a single
  // day can be chosen.
  if (!from || !to || from > to) throw new Refusal(400, '所选日期不合法')
  return daysFrom(from, to)
}

export function createScoreRoutes(
  now: () => number,
  { workOf }: Supervised,
  assignFlow: boolean,
): Routes<Call> {
  // Looks at tasks that still have no owner more than 48 hours after creation. One that was
  // claimed late no longer counts.
  const waitedLong = ({ owner, createdAt }: Todo) => !owner && createdAt < now() - 2 * DAY

  return {
    'GET /api/plan/duban/scorecard': (call) => {
      const days = new Set(periodOf(call))
      // A task belongs to the period by its day of creation, even if it was closed after the
      // period.
      const work = workOf(call).filter(({ createdAt }) => days.has(dayOf(createdAt)))
      const groups = new Set(work.map(groupOf))
      return {
        data: [...groups].map((key) => {
          const [company_id = '', tier = '', category = ''] = key.split(' ')
          const rows = work.filter((todo) => groupOf(todo) === key)
          // The shares have different bases. With 10 tasks, 8 of them owned and 4 ended,
          // `assigned_to_person` divides by 10, `fill_rate` by 8 and `false_report_rate` by 4.
          // Tasks of tier `info` get null for `unclaimed_48h`, since waiting isn't measured for
          // them.
          const given = rows.filter(({ owner }) => owner)
          return {
            company_id,
            tier,
            category,
            activated: company_id !== NOT_ACTIVE,
            flow_off: !assignFlow,
            assigned_to_person: share(rows, ({ owner }) => owner !== null),
            fill_rate: share(given, ({ trail }) => trail.some(({ note }) => note)),
            false_report_rate: share(rows.filter(isEnded), isFalseAlarm),
            unclaimed_48h: tier === 'info' ? null : share(rows, waitedLong),
          }
        }),
      }
    },

    'GET /api/plan/duban/person-daily': (call) => {
      const days = periodOf(call).reverse()
      // Called for its refusal alone, before the staff are listed; the tasks it returns aren't
      // needed.
      workOf(call)
      const people = scopeOf(call).companies.flatMap(({ id }) => workersOf(id))
      return {
        data: days.flatMap((day) =>
          people.map(({ id, name, company }) => {
            // The seed joins the person and the day, so repeated requests show the same figures.
            // The draws depend on their order, and a new one placed between them would change
            // those that follow. `completed` is drawn up to `received` and `filled` up to
            // `completed`. With 9 received and 4 completed, `overdue` is 2; with 5 and 3 it is
            // held at 0.
            const random = createRandom(seedOf(String(id) + day))
            const received = random.integer(2, 9)
            const completed = random.integer(1, received)
            return {
              day,
              company_id: company,
              person_id: id,
              person_name: name,
              activated: company !== NOT_ACTIVE,
              received,
              completed,
              filled: random.integer(0, completed),
              overdue: Math.max(0, received - completed - 3),
              first_report_avg_minutes: random.happens(0.1) ? null : random.integer(18, 190),
            }
          }),
        ),
      }
    },
  }
}
