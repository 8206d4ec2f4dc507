/*
 * Keeps the tasks in memory and answers requests about them for one viewer at a time. A request
 * first looks up the task among those the viewer can see, then checks rights, state and content,
 * and only then changes the task and raises the shared revision. The reply is built anew from the
 * changed task, together with the actions that the viewer now has. The clock is passed in as a
 * function, so each request reads the current time.
 */
import { isoDate } from '../../../../src/core/tools/days'
import { filled, own, str } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import type { Work } from '../../area'
import { seesAll } from '../../calls'
import type { Viewer } from '../../calls'
import type { Role } from '../../data/people'
import { colleagueOf, teamOf } from '../../data/staff'
import { notFound, Refusal } from '../../router'
import { dayOf, HOUR } from '../../time'
import { checkAsked, checkReason, checkReport } from './answers'
import { answerRows, isRowReady, rowsOf } from './rows/row_answers'
import type { RowAction } from './rows/row_answers'
import { newTodo, writeTodos } from './samples/first_todos'
import { isEnded } from './todo'
import type { Todo, TodoRow } from './todo'
import { isReady, STATUS_LABELS, STEPS, takeStep } from './todo_steps'
import { lateBy, rowWire, todoWire } from './todo_wire'

const SUPERVISORS: readonly (Role | null)[] = ['hq', 'branch_boss', 'platform_admin']

/**
 * Keyed by the `who` of a step, so that act can look up the message for whoever the step is
 * reserved for.
 */
const REFUSED = {
  anybody: '这件事已经有人接了',
  owner: '只有负责人能这样做',
  giver: '只有派单人和公司负责人能这样做',
  supervisor: '只有公司负责人和总部能这样做',
}
const ROW_ACTIONS = ['handle', 'accept', 'reject'] as const

/** All work with its rules: who sees it, who may do what, and what that leads to. */
export function createTodoBook(now: () => number, work: Work) {
  const todos = writeTodos(now(), work)
  let revision = 1

  // A viewer is identified by role and company alone, so two viewers with the same role in the
  // same company count as the same colleague.
  const self = ({ role, company }: Viewer) => colleagueOf(role, company)
  const isMine = (viewer: Viewer, { owner }: Todo) => owner?.id === self(viewer).id
  const isGiver = (viewer: Viewer, { createdBy }: Todo) => createdBy.id === self(viewer).id
  const supervises = ({ role }: Viewer) => SUPERVISORS.includes(role)

  // Without a role, a viewer sees nothing. find searches this list too, so the limit to the own
  // company also holds for changes.
  const visible = (viewer: Viewer) =>
    viewer.role === null
      ? []
      : todos.filter(({ company }) => seesAll(viewer) || company === viewer.company)

  const scopes: Readonly<Record<string, (viewer: Viewer, todo: Todo) => boolean>> = {
    mine: isMine,
    pool: (_, { owner }) => owner === null,
    // Leaves out tasks that the viewer gave to themselves, which are listed under `mine`.
    assigned: (viewer, todo) => isGiver(viewer, todo) && !isMine(viewer, todo),
    all: () => true,
  }

  // Supervisors pass for steps of the giver as well as for their own, but not for those of the
  // owner. An unknown action would end up in the last line too, which is why act rejects it
  // beforehand.
  function hasRight(viewer: Viewer, todo: Todo, action: string) {
    const who = own(STEPS, action)?.who
    if (who === 'anybody') return todo.owner === null || isMine(viewer, todo)
    if (who === 'owner') return isMine(viewer, todo)
    return supervises(viewer) || (who === 'giver' && isGiver(viewer, todo))
  }

  const mayDo = (viewer: Viewer, todo: Todo, action: string) =>
    isReady(todo, action) && hasRight(viewer, todo, action)

  function actionsOf(viewer: Viewer, todo: Todo) {
    const actions = Object.keys(STEPS).filter((action) => mayDo(viewer, todo, action))
    return actions.includes('accept') ? [...actions, 'done'] : actions
  }

  const wire = (viewer: Viewer, todo: Todo) =>
    todoWire(todo, {
      now: now(),
      isMine: isMine(viewer, todo),
      actions: actionsOf(viewer, todo),
    })

  // While a request to drop the task waits for a decision, its rows are locked. Handling is up to
  // the owner of the task, and the other row actions are up to supervisors.
  const mayAnswer = (viewer: Viewer, todo: Todo, action: RowAction) =>
    !isEnded(todo) &&
    todo.checking !== 'drop' &&
    (action === 'handle' ? isMine(viewer, todo) : supervises(viewer))

  const rowActions = (viewer: Viewer, todo: Todo, row: TodoRow) =>
    ROW_ACTIONS.filter((action) => isRowReady(row, action) && mayAnswer(viewer, todo, action))

  /** With all that only the task's own page shows. */
  const wireWhole = (viewer: Viewer, todo: Todo) => ({
    ...wire(viewer, todo),
    timeline: todo.trail,
    reason:
      todo.closedBy === 'drop'
        ? str(todo.trail.findLast(({ action }) => action === 'drop')?.note)
        : null,
    rows: todo.rows.map((row) => rowWire(row, rowActions(viewer, todo, row))),
    children: todos
      .filter(({ parent }) => parent === todo.id)
      .map(({ id, title, status }) => ({ id, title, status, status_label: STATUS_LABELS[status] })),
  })

  // A task of another company gives the same error as one that doesn't exist. An id that isn't a
  // number becomes NaN, which equals no id.
  function find(viewer: Viewer, id: string) {
    const todo = visible(viewer).find((each) => each.id === Number(id))
    if (!todo) throw notFound()
    return todo
  }

  function newOwner(todo: Todo, { owner_id }: Rec) {
    const owner = teamOf(todo.company).find(({ id }) => id === owner_id)
    if (!owner) throw new Refusal(422, '请选一位本公司的同事')
    return { id: owner.id, name: owner.name }
  }

  /** What a request has to say for a step, besides who takes it. */
  function check(todo: Todo, action: string, body: Rec) {
    const today = dayOf(now())
    if (action === 'report') checkReport(body, today)
    if (action === 'report' || action === 'submit') checkAsked(todo.asks, body, today)
    if (action === 'block' || action === 'drop') checkReason(action, body)
    if (action === 'reject' && !filled(body.reason)) throw new Refusal(422, '请写明退回原因')
    // Without an earlier nudge, the date parses to NaN, the comparison is false and the nudge goes
    // through. After one at 10:00, a nudge at 10:40 is refused, as 10:00 is later than 9:40, while
    // one at 11:00 passes.
    const nudged = todo.trail.findLast((step) => step.action === 'nudge')?.at
    if (action === 'nudge' && Date.parse(str(nudged) ?? '') > now() - HOUR)
      throw new Refusal(409, '一小时内已经催过了，先等等回音')
    if (action === 'sync-resolve' && !['effective', 'rejected'].includes(String(body.result)))
      throw new Refusal(422, '请选接管结论')
  }

  // The checks run from unknown task or action (404) over rights (403) and state (409) to content
  // (422), so a refused request leaves the task unchanged.
  function act(viewer: Viewer, id: string, action: string, body: Rec) {
    const todo = find(viewer, id)
    const who = own(STEPS, action)?.who
    if (!who) throw notFound()
    if (!hasRight(viewer, todo, action)) throw new Refusal(403, REFUSED[who])
    if (!isReady(todo, action))
      throw new Refusal(409, `这件事现在是「${STATUS_LABELS[todo.status]}」，请刷新后再办`)
    check(todo, action, body)
    // newOwner throws if the colleague isn't in the company's team, before the owner is replaced.
    if (action === 'assign') todo.owner = newOwner(todo, body)
    takeStep(todo, action, self(viewer), now(), body)
    revision += 1
    return wireWhole(viewer, todo)
  }

  function answer(viewer: Viewer, id: string, action: RowAction, body: Rec) {
    const todo = find(viewer, id)
    const rows = rowsOf(todo, body)
    if (!mayAnswer(viewer, todo, action))
      throw new Refusal(403, action === 'handle' ? REFUSED.owner : REFUSED.supervisor)
    // One row in the wrong state refuses the whole request, so that rows aren't changed in part.
    if (!rows.every((row) => isRowReady(row, action)))
      throw new Refusal(409, '有行的状态已经变了，请刷新后再办')
    answerRows(todo, rows, { action, by: self(viewer), at: now(), body }, dayOf(now()))
    revision += 1
    return wireWhole(viewer, todo)
  }

  function create(viewer: Viewer, body: Rec) {
    const title = filled(body.title)?.trim()
    if (!title || title.length > 200) throw new Refusal(422, '任务标题要写 1 到 200 个字')
    if (filled(body.due_date) && !isoDate(body.due_date)) throw new Refusal(422, '截止日不对')
    // The highest id plus 1: if the samples end at 100004, the new task gets 100005. This relies
    // on the list not being empty, as Math.max without arguments gives -Infinity. The creator owns
    // the task, so it starts in progress and needs no claim.
    const todo = newTodo({
      id: Math.max(...todos.map(({ id }) => id)) + 1,
      title,
      detail: str(body.detail) ?? '',
      tier: body.urgency === 'urgent' ? 'must' : 'week',
      company: viewer.company,
      due: isoDate(body.due_date),
      createdAt: now(),
      createdBy: self(viewer),
      owner: self(viewer),
      status: 'in_progress',
    })
    // New tasks go to the front, and `visible` keeps this order.
    todos.unshift(todo)
    revision += 1
    return wireWhole(viewer, todo)
  }

  return Object.freeze({
    visible,
    open: (viewer: Viewer) => visible(viewer).filter((todo) => !isEnded(todo)),
    find,
    wire,
    wireWhole,
    act,
    answer,
    mayDo,
    create,
    isMine,
    supervises,
    lateBy: (todo: Todo) => lateBy(todo, now()),
    // A missing or unknown scope falls back to the viewer's own tasks.
    inScope: (viewer: Viewer, todo: Todo, scope: string | null) =>
      (own(scopes, scope) ?? isMine)(viewer, todo),
    /** Changes whenever somebody has changed something. */
    revision: () => `${dayOf(now())}.${String(revision)}`,
  })
}

export type TodoBook = ReturnType<typeof createTodoBook>
