import { count, filled, idOf } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { companyOf } from '../../data/companies'
import type { Routes } from '../../router'
import { ENDED } from './todo_book'
import type { TodoBook } from './todo_book'
import { STATUS_LABELS } from './todo_kinds'

/** Work that is given, claimed, reported on and accepted. */
export function createTodoRoutes(book: TodoBook): Routes<Call> {
  return {
    'GET /api/plan/todo/flow-status': () => ({ assign_flow_enabled: true }),

    'GET /api/plan/todo/data-rev': () => ({ rev: book.revision() }),

    'GET /api/plan/todo': ({ viewer, query }) => {
      const statuses = filled(query.get('status'))?.split(',')
      const company = companyOf(query.get('company'))
      const shop = filled(query.get('shop_code'))
      const source = filled(query.get('source'))
      const module = filled(query.get('module'))
      const found = book
        .visible(viewer)
        .filter(
          (todo) =>
            book.inScope(viewer, todo, query.get('scope')) &&
            (statuses?.includes(todo.status) ?? !ENDED.includes(todo.status)) &&
            (query.get('ai_exec') !== 'true' || todo.ai) &&
            (!company || todo.company === company.id) &&
            (!shop || todo.shop?.code === shop) &&
            (!module || todo.module === module) &&
            (!source || (source === 'manual_only' ? !todo.ai : todo.source === source)),
        )
      const start = count(Number(query.get('cursor')))
      const end = start + Math.min(idOf(Number(query.get('limit'))) ?? 50, 200)
      const counts = Object.keys(STATUS_LABELS).map((status) => [
        status,
        found.filter((todo) => todo.status === status).length,
      ])
      return {
        items: found.slice(start, end).map((todo) => book.wire(viewer, todo)),
        total: found.length,
        counts: {
          ...Object.fromEntries(counts),
          overdue: found.filter((todo) => book.lateBy(todo) > 0).length,
        },
        next_cursor: end < found.length ? String(end) : null,
      }
    },

    'POST /api/plan/todo': ({ viewer, body }) => book.create(viewer, body),

    'GET /api/plan/todo/:id': ({ viewer }, id = '') => book.wire(viewer, book.find(viewer, id)),

    'POST /api/plan/todo/:id/opened': ({ viewer }, id = '') => {
      book.find(viewer, id)
      return { ok: true }
    },

    'POST /api/plan/todo/:id/:action': ({ viewer, body }, id = '', action = '') =>
      book.act(viewer, id, action, body),
  }
}
