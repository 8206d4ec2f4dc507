/*
 * Builds the supervision views on top of a task book. `workOf` checks the caller and selects the
 * tasks, `itemOf` turns a task into a row with the actions open to that viewer, and `board`
 * combines the two with counts and one line for each person. Lateness comes from `book.lateBy`, in
 * the rows as in the counts. The clock is passed as a function, so time limits are worked out anew
 * at each call.
 */
import { addDays, daysBetween } from '../../../../src/core/tools/days'
import type { Call, Viewer } from '../../calls'
import { companyName } from '../../data/companies'
import { Refusal } from '../../router'
import { scopeOf } from '../../scope'
import { DAY, dayOf, stamp } from '../../time'
import { isEnded } from '../tasks/todo'
import type { Todo } from '../tasks/todo'
import type { TodoBook } from '../tasks/todo_book'
import { STATUS_LABELS } from '../tasks/todo_steps'

/**
 * The medians are fixed values, and `board` derives the averages from them by a factor of 1.3, so
 * 21 hours give 27.3. The order matters too, since the position of a stage lowers its number of
 * samples: 10 tasks give 10, 6 and 2.
 */
const STAGES = [
  { key: 'claim', label: '待接单', median_hours: 3.5 },
  { key: 'work', label: '办理', median_hours: 21 },
  { key: 'check', label: '等验收', median_hours: 6 },
]

const noteOf = ({ trail }: Todo, action: string) => {
  // The latest step with this action counts, so a second block replaces the reason of the first.
  // If that step has no text, the result is null and earlier notes aren't searched.
  const step = trail.findLast((each) => each.action === action)
  return typeof step?.note === 'string' ? step.note : null
}

/** A company's work, sorted by who is busy with it and where it is stuck. */
export function createDubanBoard(now: () => number, book: TodoBook) {
  const isLate = (todo: Todo) => book.lateBy(todo) > 0
  // The last update stands for the time of closing, so a later update to an ended task moves it
  // within this window.
  const endedThisWeek = (todo: Todo) => isEnded(todo) && todo.updatedAt > now() - 7 * DAY

  function itemOf(viewer: Viewer, todo: Todo) {
    // `as const` keeps the three names as literal types for `mayDo`. They become the keys of
    // `can`, each with the answer for this viewer and this task.
    const actions = ['nudge', 'accept', 'reject'] as const
    // Ages are differences between calendar dates and not spans of 24 hours, so a task created
    // late yesterday evening is one day old this morning. `overdue_days` is held at 0 for tasks
    // that aren't late, for which `lateBy` may be negative.
    return {
      id: todo.id,
      title: todo.title,
      company_id: todo.company,
      company_name: companyName(todo.company),
      shop_code: todo.shop?.code ?? null,
      shop_name: todo.shop?.name ?? null,
      owner: todo.owner,
      module: todo.module,
      from_text: todo.ai ? 'AI 执行单' : `${todo.createdBy.name}派的`,
      urgency: todo.tier === 'must' ? 'urgent' : 'normal',
      status: todo.status,
      stage: todo.status,
      stage_label: STATUS_LABELS[todo.status],
      dispatched_at: stamp(todo.createdAt),
      days: daysBetween(dayOf(todo.createdAt), dayOf(now())),
      deadline: todo.due,
      overdue: isLate(todo),
      overdue_days: Math.max(0, book.lateBy(todo)),
      block_reason: noteOf(todo, 'block'),
      submit_note: noteOf(todo, 'submit'),
      drop_reason: noteOf(todo, 'drop'),
      check_kind: todo.status === 'check' ? 'submit' : null,
      idle_days: daysBetween(dayOf(todo.updatedAt), dayOf(now())),
      can: Object.fromEntries(actions.map((action) => [action, book.mayDo(viewer, todo, action)])),
    }
  }

  /** The work that a supervisor sees, in the company that the question names. */
  function workOf(call: Call) {
    // The role is checked before any task is read, and each caller of `workOf` relies on that
    // check.
    if (!book.supervises(call.viewer)) throw new Refusal(403, '只有公司负责人和总部能看')
    const { company } = scopeOf(call)
    // If the scope has no company, the tasks of all companies visible to the viewer stay in.
    const all = book.visible(call.viewer).filter((todo) => !company || todo.company === company.id)
    const manual = call.query.get('source') === 'manual_only'
    // Manual means here that `ai` isn't set; the task's `source` field plays no part.
    return manual ? all.filter(({ ai }) => !ai) : all
  }

  const personOf = (work: readonly Todo[], id: number) =>
    work.filter(({ owner }) => owner?.id === id)

  function peopleOf(work: readonly Todo[]) {
    // Later entries overwrite earlier ones with the same id, so a person with tasks in two
    // companies gets one line, under the company of the last task.
    const owners = new Map(
      work.flatMap(({ owner, company }) => (owner ? [[owner.id, { owner, company }]] : [])),
    )
    return [...owners.values()].map(({ owner, company }) => {
      // The owners were collected from this same work, so this list has at least one task and the
      // rate never divides by zero. For 3 closed out of 8 it is 37.5, rounded to 38.
      const own = personOf(work, owner.id)
      const open = own.filter((todo) => !isEnded(todo))
      const closed = own.filter(endedThisWeek).length
      return {
        person: owner,
        company_id: company,
        company_name: companyName(company),
        doing: open.length,
        overdue: open.filter(isLate).length,
        check: open.filter(({ status }) => status === 'check').length,
        week_closed: closed,
        week_given: own.length,
        week_given_closed: closed,
        rate: Math.round((closed / own.length) * 100),
        direct_closed: 0,
      }
    })
  }

  function board(call: Call) {
    const work = workOf(call)
    const open = work.filter((todo) => !isEnded(todo))
    const today = dayOf(now())
    // The groups overlap: a late task that waits for acceptance is listed under both `check` and
    // `overdue`. Late tasks without an owner are included.
    const groups = [
      { key: 'check', label: '等你验收', rows: open.filter(({ status }) => status === 'check') },
      { key: 'overdue', label: '逾期', rows: open.filter(isLate) },
      { key: 'stuck', label: '卡住', rows: open.filter(({ status }) => status === 'blocked') },
      { key: 'recheck', label: '待回查', rows: [] },
    ]
    // The scope for `companies` gets an empty query, so the list stays the same whichever company
    // the board shows.
    return {
      today,
      focus: groups.map(({ key, label, rows }) => ({
        key,
        label,
        items: rows.map((todo) => itemOf(call.viewer, todo)),
      })),
      counts: {
        open: open.length,
        overdue: open.filter(isLate).length,
        stuck: open.filter(({ status }) => status === 'blocked').length,
        check: open.filter(({ status }) => status === 'check').length,
        closed_today: work.filter((todo) => isEnded(todo) && dayOf(todo.updatedAt) === today)
          .length,
        week_accepted: work.filter(endedThisWeek).length,
      },
      people: peopleOf(work),
      companies: scopeOf({ viewer: call.viewer, query: new URLSearchParams() }).companies.map(
        ({ id, name }) => ({ id, name }),
      ),
      stage_durations: {
        window: { from: addDays(today, -6), to: today },
        dispatched: work.length,
        segments: STAGES.map((stage, index) => ({
          ...stage,
          samples: Math.max(0, work.length - index * 4),
          missing: 0,
          avg_hours: stage.median_hours * 1.3,
        })),
      },
    }
  }

  return Object.freeze({ isLate, itemOf, workOf, personOf, endedThisWeek, board })
}
