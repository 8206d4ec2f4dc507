/*
 * Turns calls on the task routes into calls on the task store and shapes the answers. The list
 * route runs its query through `listed`, then takes the counts and the page from that one result,
 * so both describe the same selection. Routes for a single task pass the viewer and the id to the
 * store. Batch assignment uses the same `store.act` as a single action, one id at a time, so the
 * store decides each case in both.
 */
import {
  count,
  nonBlank,
  idOf,
  validEntries,
  lookup,
  wholeNumber,
} from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { companyOf } from '../../data/companies'
import { Refusal, refusalOf } from '../../router'
import type { Routes } from '../../router'
import { isEnded, isManual } from './todo'
import type { Todo } from './todo'
import { STATUS_LABELS } from './todo_steps'
import type { TodoStore } from './todo_store'

const PAGE_MAX = 200
const BATCH_MAX = 200

/**
 * A task with a customer is matched by customer, any other by shop, and the company must agree in
 * both cases. Shops are compared by identity, so the two tasks have to hold the same shop object,
 * and two tasks whose shop is null match as well.
 */
const isAbout = (todo: Todo, other: Todo) =>
  other !== todo &&
  other.company === todo.company &&
  (todo.customer === null ? other.shop === todo.shop : other.customer === todo.customer)

/** The code "offline" covers all sales outside the platforms. */
const isOfShop = ({ shop }: Todo, code: string) =>
  code === 'offline' ? shop?.code.startsWith('erp:') === true : shop?.code === code

const SOURCES: Readonly<Record<string, (todo: Todo) => boolean>> = {
  oa: ({ source }) => source === 'oa',
  chat: ({ source }) => source === 'chat',
  biz: ({ source }) => source === 'biz',
  manual_only: isManual,
}

/** Routes that list, create, assign and change tasks. */
export function createTodoRoutes(store: TodoStore, assignFlow: boolean): Routes<Call> {
  function listed({ viewer, query }: Call) {
    // When no status is given, the optional call in the filter yields undefined and `??` falls
    // back to tasks that haven't ended. Naming a status replaces that rule, so this is how ended
    // tasks get into the list.
    const statuses = nonBlank(query.get('status'))?.split(',')
    const company = companyOf(query.get('company'))
    const shop = nonBlank(query.get('shop_code'))
    const module = nonBlank(query.get('module'))
    // If the lookup finds no test for the value, the filter on the source is skipped and doesn't
    // empty the list.
    const isFrom = lookup(SOURCES, query.get('source'))
    const about = nonBlank(query.get('object_todo_id'))
    const object = about && store.find(viewer, about)
    const found = store
      .visible(viewer)
      .filter(
        (todo) =>
          store.inScope(viewer, todo, query.get('scope')) &&
          (statuses?.includes(todo.status) ?? !isEnded(todo)) &&
          (query.get('ai_exec') !== 'true' || todo.ai) &&
          (query.get('single_only') !== 'true' || todo.rows.length === 0) &&
          (!company || todo.company === company.id) &&
          (!shop || isOfShop(todo, shop)) &&
          (!module || todo.module === module) &&
          (!isFrom || isFrom(todo)) &&
          (!object || isAbout(object, todo)) &&
          (!nonBlank(query.get('related_to')) || todo.answer === Number(query.get('related_to'))),
      )
    // `sort` reorders its array in place. Here that is the new array built by `filter`, so the
    // order that the store holds stays as it is.
    return query.get('ended_latest') === 'true'
      ? found.sort((one, other) => other.updatedAt - one.updatedAt)
      : found
  }

  return {
    'GET /api/plan/todo/flow-status': () => ({ assign_flow_enabled: assignFlow }),

    'GET /api/plan/todo/data-rev': () => ({ rev: store.revision() }),

    'GET /api/plan/todo': (call) => {
      const { viewer, query } = call
      const found = listed(call)
      const start = count(Number(query.get('cursor')))
      // The page size is 50 if `idOf` yields nothing and is cut to 200 at most. With a start of
      // 100 and a size of 50 the end is 150. If exactly 150 tasks were found, `next_cursor` is
      // null, because no task is left after the page.
      const end = start + Math.min(idOf(Number(query.get('limit'))) ?? 50, PAGE_MAX)
      const counts = Object.keys(STATUS_LABELS).map((status) => [
        status,
        found.filter((todo) => todo.status === status).length,
      ])
      return {
        items: found.slice(start, end).map((todo) => store.wire(viewer, todo)),
        total: found.length,
        counts: {
          ...Object.fromEntries(counts),
          overdue: found.filter((todo) => store.lateBy(todo) > 0).length,
        },
        next_cursor: end < found.length ? String(end) : null,
      }
    },

    'POST /api/plan/todo': ({ viewer, body }) => store.create(viewer, body),

    'GET /api/plan/todo/:id': ({ viewer, query }, id = '') => {
      const todo = store.wireDetails(viewer, store.find(viewer, id))
      // The key `shop_name` stays in the answer with null unless the caller asks for the name.
      return query.get('include_shop_names') === 'true' ? todo : { ...todo, shop_name: null }
    },

    'POST /api/plan/todo/:id/opened': ({ viewer }, id = '') => {
      store.find(viewer, id)
      return { ok: true }
    },

    /** Assigns each task that can be assigned, and reports the result for each. */
    'POST /api/plan/todo/batch-assign': ({ viewer, body }) => {
      const ids = validEntries(body.todo_ids, wholeNumber)
      if (ids.length === 0 || ids.length > BATCH_MAX)
        throw new Refusal(422, `一次派 1 到 ${String(BATCH_MAX)} 条`)
      const items = ids.map((id) => {
        // `refusalOf` turns a refusal into a reason for this id, so the loop goes on with the next
        // one, and tasks assigned before it stay assigned. Three ids with one refusal give 2
        // assigned and 1 failed.
        const reason = refusalOf(() => store.act(viewer, String(id), 'assign', body))
        return { id, ok: reason === null, reason: reason ?? '' }
      })
      const assigned = items.filter(({ ok }) => ok).length
      return { assigned, failed: items.length - assigned, items }
    },

    'POST /api/plan/todo/:id/:action': ({ viewer, body }, id = '', action = '') =>
      store.act(viewer, id, action, body),
  }
}
