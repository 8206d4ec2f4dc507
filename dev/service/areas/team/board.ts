/**
 * The supervision board: what needs attention, how busy each person is, and how long tasks take.
 */
import { addDays } from '../../../../src/core/tools/days'
import { str } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { companyName } from '../../data/companies'
import { scopeOf } from '../../scope'
import { DAY, dayOf, HOUR } from '../../time'
import { isEnded } from '../tasks/todo'
import type { Todo } from '../tasks/todo'
import type { Supervised } from './supervised'

/**
 * Each stage lies between two actions in a task's trail, and the end of one is the start of the
 * next. A null start stands for the creation of the task.
 */
const STAGES = [
  { key: 'claim', label: '待接单', from: null, to: 'claim' },
  { key: 'work', label: '办理', from: 'claim', to: 'submit' },
  { key: 'check', label: '等验收', from: 'submit', to: 'accept' },
]

/**
 * Takes the first step with this action, so a task submitted twice is timed by its first
 * submission. A step that isn't in the trail gives NaN, which the span filter in `stageDurations`
 * relies on.
 */
const timeOf = ({ trail, createdAt }: Todo, step: string | null) =>
  step === null ? createdAt : Date.parse(str(trail.find(({ action }) => action === step)?.at) ?? '')

/**
 * Keeps one decimal: 4.25 becomes 42.5, then 43, then 4.3.
 */
const round = (value: number) => Math.round(value * 10) / 10

/**
 * How long tasks of the last seven days stayed in each stage. A task counts for a stage only once
 * it has left that stage.
 */
function stageDurations(work: readonly Todo[], now: number) {
  // Tasks with rows are left out, so `dispatched` can be lower than the number of tasks created in
  // the window.
  const given = work.filter(({ createdAt, rows }) => createdAt > now - 7 * DAY && rows.length === 0)
  return {
    window: { from: addDays(dayOf(now), -6), to: dayOf(now) },
    dispatched: given.length,
    segments: STAGES.map(({ key, label, from, to }) => {
      // Comparing NaN with 0 is false, so a task that lacks either end of the stage drops out here
      // and is counted as missing. Negative spans, where the steps are out of order, go the same
      // way.
      const hours = given
        .map((todo) => (timeOf(todo, to) - timeOf(todo, from)) / HOUR)
        .filter((span) => span >= 0)
        .sort((one, other) => one - other)
      // Takes the upper middle value when the number is even: spans of 1, 2, 5 and 9 hours give
      // index 2, so 5, with an average of 4.3. Without spans the median is undefined, and that
      // also keeps the average from dividing by zero.
      const median = hours[Math.floor(hours.length / 2)]
      const total = hours.reduce((sum, span) => sum + span, 0)
      return {
        key,
        label,
        samples: hours.length,
        missing: given.length - hours.length,
        avg_hours: median === undefined ? null : round(total / hours.length),
        median_hours: median === undefined ? null : round(median),
      }
    }),
  }
}

export function createBoard(
  now: () => number,
  { workOf, itemOf, isLate, endedThisWeek }: Supervised,
) {
  // Tasks closed as `done` are counted apart, so they neither raise nor lower a person's
  // completion rate.
  const isDirect = (todo: Todo) => todo.closedBy === 'done'

  function personRow(owner: NonNullable<Todo['owner']>, own: readonly Todo[]) {
    const open = own.filter((todo) => !isEnded(todo))
    // This counts by the time of closing, whereas `given` below counts by the time of creation. An
    // old task closed this week is therefore in `week_closed` but not in `week_given_closed`.
    const closed = own.filter((todo) => endedThisWeek(todo) && !isDirect(todo))
    const given = own.filter(({ createdAt }) => createdAt > now() - 7 * DAY)
    // Direct closures leave both sides of the rate. Of 10 tasks given, with 2 closed directly and
    // 6 closed otherwise, the rate is 6 / 8, so 75. If all were closed directly, nothing is left
    // to divide by and the rate is null.
    const direct = given.filter(isDirect).length
    const givenClosed = given.filter((todo) => isEnded(todo) && !isDirect(todo)).length
    // A person with tasks in several companies still gets one row, under the company of the first
    // task.
    const company = own[0]?.company ?? ''
    return {
      person: owner,
      company_id: company,
      company_name: companyName(company),
      doing: open.length,
      overdue: open.filter(isLate).length,
      check: open.filter(({ status }) => status === 'check').length,
      week_closed: closed.length,
      week_given: given.length,
      week_given_closed: givenClosed,
      direct_closed: own.filter((todo) => endedThisWeek(todo) && isDirect(todo)).length,
      rate: given.length > direct ? round((givenClosed / (given.length - direct)) * 100) : null,
    }
  }

  return (call: Call) => {
    const work = workOf(call)
    const open = work.filter((todo) => !isEnded(todo))
    const today = dayOf(now())
    const check = open.filter(({ status }) => status === 'check')
    const stuck = open.filter(({ status }) => status === 'blocked')
    // Tasks without an owner are in the pool and don't count as overdue here.
    const late = open.filter((todo) => todo.owner && isLate(todo))
    // Keyed by id, so each owner appears once however many tasks they have.
    const owners = new Map(work.flatMap(({ owner }) => (owner ? [[owner.id, owner]] : [])))
    const focus = [
      { key: 'check', label: '等你验收', rows: check },
      { key: 'overdue', label: '逾期', rows: late },
      { key: 'stuck', label: '卡住', rows: stuck },
      { key: 'recheck', label: '待回查', rows: [] },
    ]
    // `closed_today` takes the last update of an ended task as its closing time. The list of
    // companies comes from a scope with an empty query, so the company chosen for the board
    // doesn't narrow the choices offered.
    return {
      today,
      focus: focus.map(({ key, label, rows }) => ({
        key,
        label,
        items: rows.map((todo) => itemOf(call.viewer, todo)),
      })),
      counts: {
        open: open.length,
        overdue: late.length,
        stuck: stuck.length,
        check: check.length,
        closed_today: work.filter((todo) => isEnded(todo) && dayOf(todo.updatedAt) === today)
          .length,
        week_accepted: work.filter((todo) => endedThisWeek(todo) && todo.closedBy === 'accept')
          .length,
      },
      people: [...owners.values()].map((owner) =>
        personRow(
          owner,
          work.filter((todo) => todo.owner?.id === owner.id),
        ),
      ),
      companies: scopeOf({ viewer: call.viewer, query: new URLSearchParams() }).companies.map(
        ({ id, name }) => ({ id, name }),
      ),
      stage_durations: stageDurations(work, now()),
    }
  }
}
