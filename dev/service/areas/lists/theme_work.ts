/** Actions on the rows of a list. They change the same tasks as the task screens. */
import { nonBlank, validEntries, str, wholeNumber } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import type { RowAction } from '../tasks/rows/row_changes'
import type { TodoStore } from '../tasks/todo_store'
import { isOver, isWaiting, statusOf } from './theme_list'
import type { Work } from './theme_list'
import type { ThemeStore } from './theme_store'

const unconfirmed = () => new Refusal(409, '这份清单还没整批确认，请先确认')

export function createThemeWorkRoutes(lists: ThemeStore, todos: TodoStore): Routes<Call> {
  /**
   * Applies an action to all `works` and returns how many there are. Rows of the same task are
   * changed in one call.
   */
  function doAll({ viewer }: Call, works: readonly Work[], action: RowAction, body: Rec) {
    for (const todo of new Set(works.map((work) => work.todo))) {
      const id = String(todo?.id)
      const rows = works.flatMap((work) =>
        work.todo === todo && work.row
          ? [{ row_key: work.row.key, revision: work.row.revision }]
          : [],
      )
      if (rows.length > 0) todos.actOnRows(viewer, id, action, { ...body, rows })
      else todos.act(viewer, id, action === 'handle' ? 'submit' : action, body)
    }
    return works.length
  }

  /** The work that the request names. Rows of earlier days are left out, as they have no task. */
  function requestedWork(call: Call, id: string) {
    const ids = new Set(validEntries(call.body.task_ids, wholeNumber))
    const works = lists
      .find(call.viewer, id)
      .rows.flatMap((row) => row.works)
      .filter((work) => ids.has(work.id) && work.todo !== null)
    if (works.length === 0) throw new Refusal(409, '这些行现在不能办理，请刷新')
    if (works.some(isWaiting)) throw unconfirmed()
    return works
  }

  return {
    'POST /api/plan/theme-lists/:id/handle': (call, id = '') => {
      // Skips work that isn't open any more, for example because a colleague has handled it.
      const open = requestedWork(call, id).filter((work) => statusOf(work) === 'open')
      const note = str(call.body.result) ?? ''
      return { ok: true, handled_tasks: doAll(call, open, 'handle', { ...call.body, note }) }
    },

    'POST /api/plan/theme-lists/:id/assign': (call, id = '') => {
      const body = { owner_id: call.body.person_id }
      return { ok: true, changed: doAll(call, requestedWork(call, id), 'assign', body) }
    },

    'POST /api/plan/theme-lists/:id/rows/:row/skip': (call, id = '', row = '') => {
      if (!todos.supervises(call.viewer))
        throw new Refusal(403, '只有分公司负责人或总部可以定为不做')
      const found = lists.find(call.viewer, id).rows.find((each) => each.id === Number(row))
      if (!found) throw notFound()
      const reason = nonBlank(call.body.note)
      if (!reason) throw new Refusal(422, '请写清不做的原因')
      const works = found.works.filter((work) => work.todo !== null && !isOver(work))
      return { ok: true, skipped_tasks: doAll(call, works, 'skip', { reason, result: reason }) }
    },

    'POST /api/plan/theme-lists/:id/confirm': ({ viewer }, id = '') => {
      const works = lists.find(viewer, id).rows.flatMap((row) => row.works)
      const todo = works.find(isWaiting)?.todo
      if (!todo) throw new Refusal(409, '这份清单已经确认过了')
      todos.act(viewer, String(todo.id), 'approve', {})
      return { ok: true }
    },
  }
}
