import { nonBlank, isOneOf } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { companyOf } from '../../data/companies'
import { ROLE_NAMES } from '../../data/people'
import { teamOf } from '../../data/staff'
import { Refusal } from '../../router'
import { notFound } from '../../router'
import type { Routes } from '../../router'
import { scopeOf } from '../../scope'
import { customerReport } from './customer_report'
import { rechecksOf } from './rechecks'
import { RULE_FORMS } from './rows/rule_forms'
import type { TodoStore } from './todo_store'

const isRowAction = isOneOf(['handle', 'accept', 'reject'] as const)

/** Routes for a task's details: possible owners, rows, customer, and the effect of the work. */
export function createTodoDetailRoutes(now: () => number, todos: TodoStore): Routes<Call> {
  /**
   * Everybody who can be assigned work. With `todo_id`, only people of the task's company, without
   * its owner.
   */
  function colleagues(call: Call) {
    const id = nonBlank(call.query.get('todo_id'))
    // Without an id the lookup is skipped and nobody is filtered by task. An id that matches no
    // visible task makes `find` throw, so the request fails instead of falling back to the full
    // list.
    const todo = id && todos.find(call.viewer, id)
    return scopeOf(call).companies.flatMap((company) =>
      teamOf(company.id)
        .filter(
          ({ id: person, role }) =>
            ['operator', 'service', 'branch_boss'].includes(role ?? '') &&
            (!todo || (todo.company === company.id && todo.owner?.id !== person)),
        )
        .map(({ id: person, name, role }) => ({
          id: person,
          name,
          company_id: company.id,
          company_name: company.name,
          roles: role ? [ROLE_NAMES[role]] : [],
        })),
    )
  }

  return {
    'GET /api/plan/todo/rule-forms': () => RULE_FORMS,

    'GET /api/plan/todo/assignees': (call) => ({ items: colleagues(call) }),

    'GET /api/ai/v2/tasks/options': (call) => ({
      items: colleagues(call),
      self_id: call.viewer.self.id,
    }),
    'POST /api/ai/v2/tasks'(call) {
      const { viewer, body } = call
      // Looking the owner up in the list for this caller keeps out people beyond the caller's
      // scope. The match also supplies the company, which replaces the viewer's own company that
      // `create` would otherwise use.
      const owner = colleagues(call).find(({ id }) => id === body.owner_id)
      if (!owner) throw new Refusal(422, '请选负责人')
      return todos.create(viewer, body, {
        owner: { id: owner.id, name: owner.name },
        company: owner.company_id,
        status: 'open',
        source: 'chat',
        answer: Number(body.source_message_id),
      })
    },

    /** The company's shops, to which a product can be assigned. */
    'GET /api/plan/todo/:id/rows/shops': ({ viewer }, id = '') => ({
      items: companyOf(todos.find(viewer, id).company)?.shops.map(({ code, name }) => ({
        shop_code: code,
        shop_name: name,
      })),
    }),

    'POST /api/plan/todo/:id/rows/opened': ({ viewer }, id = '') => {
      // Called only because it throws for a task the viewer can't see; nothing is stored.
      todos.find(viewer, id)
      return { ok: true }
    },

    'POST /api/plan/todo/:id/rows/:action': ({ viewer, body }, id = '', action = '') => {
      // The store knows further row actions, such as `assign` and `skip`, which this route answers
      // as not found.
      if (!isRowAction(action)) throw notFound()
      return todos.actOnRows(viewer, id, action, body)
    },

    'GET /api/plan/todo/:id/recheck': ({ viewer }, id = '') => {
      const todo = todos.find(viewer, id)
      return { todo_id: todo.id, nodes: rechecksOf(todo, now()) }
    },

    'GET /api/plan/customer-report': (call) => customerReport(call, todos, now()),
  }
}
