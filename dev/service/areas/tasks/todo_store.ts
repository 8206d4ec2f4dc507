/*
 * Keeps the tasks in one in-memory array and lets viewers read and change them through a frozen
 * object of functions. A change first finds the task among those the viewer can see, then checks
 * rights, state and input, and only then alters the task object in place. After that the revision
 * counter rises, and the viewer gets the task back in its detailed form. Steps of a whole task are
 * also announced to listeners; changes to rows and newly created tasks are not.
 */
import { isoDate } from '../../../../src/core/tools/days'
import { nonBlank, lookup, str } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import type { Amounts } from '../../area'
import { seesAll } from '../../calls'
import type { Viewer } from '../../calls'
import { colleagueFrom, teamOf } from '../../data/staff'
import type { Colleague } from '../../data/staff'
import { notFound, Refusal } from '../../router'
import { dayOf, HOUR } from '../../time'
import { checkDetails, checkReason, checkReport } from './detail_checks'
import {
  actionsOf,
  hasRight,
  isGiver,
  isMine,
  mayChangeRow,
  mayDo,
  REFUSAL_TEXTS,
  rowActionsOf,
  supervises,
  rowsCanChange,
} from './rights'
import { addFollowedProducts } from './rows/products'
import { changeRows, isRowReady, rowsOf } from './rows/row_changes'
import type { RowAction } from './rows/row_changes'
import { newTodo } from './samples/blank'
import { writeTodos } from './samples/first_todos'
import { isEnded } from './todo'
import type { Todo } from './todo'
import { isReady, STATUS_LABELS, STEPS, takeStep } from './todo_steps'
import { lateBy, rowWire, todoWire } from './todo_wire'

/** A step that a person has taken. */
export interface Step {
  /**
   * The live task object, already in its state after the step.
   */
  readonly todo: Todo
  readonly action: string
  readonly by: Colleague
  readonly note: string
}

/** Stores all tasks, and enforces who sees them and who may do what. */
export function createTodoStore(now: () => number, amounts: Amounts) {
  // The functions below share this array. `create` puts tasks at its front and `add` at its end.
  const todos = writeTodos(now(), amounts)
  const listeners: ((step: Step) => void)[] = []
  let revision = 1

  // A viewer without a role sees nothing, even if the company matches.
  const visible = (viewer: Viewer) =>
    viewer.role === null
      ? []
      : todos.filter(({ company }) => seesAll(viewer) || company === viewer.company)

  const scopes: Readonly<Record<string, (viewer: Viewer, todo: Todo) => boolean>> = {
    mine: isMine,
    pool: (_, { owner }) => owner === null,
    // A task that the viewer both gave and holds is left out here and found under `mine`.
    assigned: (viewer, todo) => isGiver(viewer, todo) && !isMine(viewer, todo),
    all: () => true,
  }

  const wire = (viewer: Viewer, todo: Todo) =>
    todoWire(todo, {
      now: now(),
      isMine: isMine(viewer, todo),
      actions: actionsOf(viewer, todo),
    })

  /** Adds the fields that only the task's own page shows. */
  const wireDetails = (viewer: Viewer, todo: Todo) => ({
    ...wire(viewer, todo),
    timeline: todo.trail,
    reason: todo.closedBy === 'drop' ? str(todo.trail.findLast(({ note }) => note)?.note) : null,
    rows: todo.rows.map((row) => rowWire(row, rowActionsOf(viewer, todo, row))),
    children: todos
      .filter(({ parent }) => parent === todo.id)
      .map(({ id, title, status }) => ({ id, title, status, status_label: STATUS_LABELS[status] })),
  })

  // A task of another company and an id that doesn't exist get the same answer. Text that is no
  // number becomes NaN, which equals no id.
  function find(viewer: Viewer, id: string) {
    const todo = visible(viewer).find((each) => each.id === Number(id))
    if (!todo) throw notFound()
    return todo
  }

  // Picks from the team of the task's company, which can differ from the viewer's. It throws
  // before anything has changed.
  function newOwner(todo: Todo, { owner_id }: Rec) {
    const owner = teamOf(todo.company).find(({ id }) => id === owner_id)
    if (!owner) throw new Refusal(422, '请选一位本公司的同事')
    return colleagueFrom(owner)
  }

  /** Checks the fields that a step requires, and that no task is nudged twice within an hour. */
  function check(todo: Todo, action: string, body: Rec) {
    const today = dayOf(now())
    if (action === 'report') checkReport(body, today)
    if (action === 'report' || action === 'submit') checkDetails(todo.asks, body, today)
    if (action === 'block' || action === 'drop') checkReason(action, body)
    if (action === 'reject' && !nonBlank(body.reason)) throw new Refusal(422, '请写明退回原因')
    if (action === 'skip' && !nonBlank(body.reason)) throw new Refusal(422, '请写清不做的原因')
    // Without an earlier nudge the empty text parses to NaN, and the comparison is false, so the
    // nudge passes. After a nudge at 10:00 another is refused at 10:59 and allowed at 11:00.
    const nudged = todo.trail.findLast((step) => step.action === 'nudge')?.at
    if (action === 'nudge' && Date.parse(str(nudged) ?? '') > now() - HOUR)
      throw new Refusal(409, '一小时内已经催过了，先等等回音')
    if (action === 'sync-resolve' && !['effective', 'rejected'].includes(String(body.result)))
      throw new Refusal(422, '请选接管结论')
  }

  // The order of the checks decides the answer: an unknown task or step gives not found, a lacking
  // right 403, an unsuitable status 409, and bad input is refused last. All of them come before
  // the first change, so a refused step leaves the task as it was.
  function act(viewer: Viewer, id: string, action: string, body: Rec) {
    const todo = find(viewer, id)
    const who = lookup(STEPS, action)?.who
    if (!who) throw notFound()
    if (!hasRight(viewer, todo, action)) throw new Refusal(403, REFUSAL_TEXTS[who])
    if (!isReady(todo, action))
      throw new Refusal(409, `这件事现在是「${STATUS_LABELS[todo.status]}」，请刷新后再办`)
    check(todo, action, body)
    // `takeStep` has no effect of its own for `assign`; it only sets the status to `open`. The new
    // owner therefore has to be set here, and then has to claim the task.
    if (action === 'assign') todo.owner = newOwner(todo, body)
    takeStep(todo, action, viewer.self, now(), body)
    // Raised before the listeners run, so one that reads the revision gets the new value.
    revision += 1
    const note = str(body.note) ?? str(body.reason) ?? ''
    for (const listener of listeners) listener({ todo, action, by: viewer.self, note })
    return wireDetails(viewer, todo)
  }

  function actOnRows(viewer: Viewer, id: string, action: RowAction, body: Rec) {
    const todo = find(viewer, id)
    const rows = rowsOf(todo, body)
    // All or nothing: a single row that fails a check refuses the request before any row has
    // changed.
    if (!rows.every((row) => mayChangeRow(viewer, todo, row, action)))
      throw new Refusal(403, action === 'handle' ? REFUSAL_TEXTS.owner : REFUSAL_TEXTS.supervisor)
    if (todo.unapproved && action !== 'skip')
      throw new Refusal(409, '这份清单还没整批确认，请先确认')
    if (!rowsCanChange(todo, action) || !rows.every((row) => isRowReady(row, action)))
      throw new Refusal(409, '有行的状态已经变了，请刷新后再办')
    // Resolved before `changeRows`, because an invalid owner has to stop the request while the
    // rows are still untouched.
    const owner = action === 'assign' ? { owner: newOwner(todo, body) } : {}
    changeRows(todo, rows, { action, by: viewer.self, at: now(), body, ...owner }, dayOf(now()))
    if (action === 'handle') addFollowedProducts(todos, todo, rows)
    revision += 1
    return wireDetails(viewer, todo)
  }

  function create(viewer: Viewer, body: Rec, more: Partial<Todo> = {}) {
    const title = nonBlank(body.title)?.trim()
    if (!title || title.length > 200) throw new Refusal(422, '任务标题要写 1 到 200 个字')
    if (nonBlank(body.due_date) && !isoDate(body.due_date)) throw new Refusal(422, '截止日不对')
    // `more` is spread last, so a caller can replace these defaults. Without it the task belongs
    // to its creator and starts as `in_progress`. The id is one above the highest in use, for
    // example 42 after 41, wherever that task stands in the array; the array must not be empty,
    // since the maximum of nothing is -Infinity.
    const todo = newTodo({
      id: Math.max(...todos.map(({ id }) => id)) + 1,
      title,
      detail: str(body.detail) ?? '',
      tier: body.urgency === 'urgent' ? 'must' : 'week',
      company: viewer.company,
      due: isoDate(body.due_date),
      createdAt: now(),
      createdBy: viewer.self,
      owner: viewer.self,
      status: 'in_progress',
      ...more,
    })
    todos.unshift(todo)
    revision += 1
    return wireDetails(viewer, todo)
  }

  return Object.freeze({
    onStep: (listener: (step: Step) => void) => void listeners.push(listener),
    add: (more: readonly Todo[]) => void todos.push(...more),
    visible,
    open: (viewer: Viewer) => visible(viewer).filter((todo) => !isEnded(todo)),
    find,
    wire,
    wireDetails,
    act,
    actOnRows,
    mayDo,
    create,
    isMine,
    supervises,
    lateBy: (todo: Todo) => lateBy(todo, now()),
    // An unknown scope name falls back to `mine`, the narrow choice, and not to `all`.
    inScope: (viewer: Viewer, todo: Todo, scope: string | null) =>
      (lookup(scopes, scope) ?? isMine)(viewer, todo),
    /** Changes whenever a task has changed. */
    revision: () => `${dayOf(now())}.${String(revision)}`,
  })
}

export type TodoStore = ReturnType<typeof createTodoStore>
