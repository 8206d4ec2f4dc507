/** The tasks that supervisors see, and their format on the board. */
import { daysBetween } from '../../../../src/core/tools/days'
import { str } from '../../../../src/core/tools/readers'
import type { Call, Viewer } from '../../calls'
import { companyName } from '../../data/companies'
import { Refusal } from '../../router'
import { scopeOf } from '../../scope'
import { DAY, dayOf, stamp } from '../../time'
import { programCheck } from '../tasks/program_check'
import { isEnded, isManual } from '../tasks/todo'
import type { Todo } from '../tasks/todo'
import type { TodoStore } from '../tasks/todo_store'
import { stageOf } from '../tasks/todo_wire'

/**
 * Searches the trail from its end, so when a task was blocked twice, the entry nearest the end
 * supplies the note. Without a matching entry, str receives undefined.
 */
const noteOf = ({ trail }: Todo, wanted: string) =>
  str(trail.findLast(({ action }) => action === wanted)?.note)

export function createSupervised(now: () => number, todos: TodoStore) {
  // A task that is 0 days behind isn't late.
  const isLate = (todo: Todo) => todos.lateBy(todo) > 0

  return Object.freeze({
    isLate,

    // The window is the last 7 × 24 hours, not the calendar week. It goes by the last update, so a
    // later change to an ended task counts it again.
    endedThisWeek: (todo: Todo) => isEnded(todo) && todo.updatedAt > now() - 7 * DAY,

    /** The tasks that a supervisor sees, filtered as the request asks. Refuses everybody else. */
    workOf(call: Call) {
      // Comes before the scope is worked out, so other viewers are refused whatever company they
      // ask for.
      if (!todos.supervises(call.viewer)) throw new Refusal(403, '只有公司负责人和总部能看')
      const { company } = scopeOf(call)
      // Just this exact value narrows the list; other values of source have no effect.
      const manual = call.query.get('source') === 'manual_only'
      return todos
        .visible(call.viewer)
        .filter((todo) => (!company || todo.company === company.id) && (!manual || isManual(todo)))
    },

    // The result depends on the viewer, through `can`, and on the clock, through `days` and
    // `idle_days`. These two compare dates, not spans of 24 hours. `submit_note` follows the
    // pending check: while a request to drop the task is being checked, it holds the note of that
    // request. Fields from the two spreads replace fields of the same name above them.
    itemOf: (viewer: Viewer, todo: Todo) => ({
      id: todo.id,
      title: todo.title,
      company_id: todo.company,
      company_name: companyName(todo.company),
      shop_code: todo.shop?.code ?? null,
      shop_name: todo.shop?.name ?? null,
      owner: todo.owner,
      module: todo.module,
      from_text: todo.source === 'biz' ? '系统派的' : `${todo.createdBy.name}派的`,
      urgency: todo.tier === 'must' ? 'urgent' : 'normal',
      status: todo.status,
      ...stageOf(todo),
      dispatched_at: stamp(todo.createdAt),
      days: daysBetween(dayOf(todo.createdAt), dayOf(now())),
      deadline: todo.due,
      overdue: isLate(todo),
      overdue_days: todos.lateBy(todo),
      block_reason: noteOf(todo, 'block'),
      submit_note: noteOf(todo, todo.checking ?? 'submit'),
      drop_reason: noteOf(todo, 'drop'),
      check_kind: todo.status === 'check' ? todo.checking : null,
      idle_days: daysBetween(dayOf(todo.updatedAt), dayOf(now())),
      ...programCheck(todo),
      can: Object.fromEntries(
        ['nudge', 'accept', 'reject'].map((action) => [action, todos.mayDo(viewer, todo, action)]),
      ),
    }),
  })
}

export type Supervised = ReturnType<typeof createSupervised>
