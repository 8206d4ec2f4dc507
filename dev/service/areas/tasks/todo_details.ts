import { addDays } from '../../../../src/core/tools/days'
import { filled, oneOf } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { createChance } from '../../data/chance'
import { companyOf } from '../../data/companies'
import { ROLE_NAMES } from '../../data/people'
import { daysFrom, salesOf } from '../../data/sales'
import { teamOf } from '../../data/staff'
import { notFound } from '../../router'
import type { Routes } from '../../router'
import { dataDay, scopeOf } from '../../scope'
import { dayOf } from '../../time'
import { RULE_FORMS } from './rows/rule_forms'
import { isEnded } from './todo'
import type { Todo } from './todo'
import type { TodoBook } from './todo_book'

const isRowAction = oneOf(['handle', 'accept', 'reject'] as const)

const RECHECK_DAYS = [7, 14, 28]
const VERDICTS = [
  { verdict: 'effective', verdict_label: '见效', verdict_text: '订单比办理前多了一成' },
  { verdict: 'effective', verdict_label: '有效', verdict_text: '客户回来订了两次' },
  { verdict: 'no_effect', verdict_label: '未见效', verdict_text: '和办理前差不多' },
  { verdict: 'inconclusive', verdict_label: '无法判断', verdict_text: '这几天有大促，看不出来' },
]
const WAITING = { verdict: '', verdict_label: '待回查', verdict_text: '' }

/** What stands around a to-do: who may take it, its form, its evidence, how it turned out. */
export function createTodoDetailRoutes(now: () => number, todos: TodoBook): Routes<Call> {
  /** Everybody to whom work can be given; for a task, those of its company but its owner. */
  function colleagues(call: Call) {
    const id = filled(call.query.get('todo_id'))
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

  function nodesOf({ id, updatedAt }: Todo) {
    const ended = dayOf(updatedAt)
    return RECHECK_DAYS.map((days) => {
      const due_date = addDays(ended, days)
      const chance = createChance(id + days)
      // The data of the day itself come in the night after.
      const verdict = due_date < dayOf(now()) ? chance.pick(VERDICTS) : WAITING
      return { recheck_day: days, due_date, ...verdict, source: '经营分析' }
    })
  }

  function customerReport({ viewer, query }: Call) {
    const { shop } = todos.find(viewer, query.get('todo_id') ?? '')
    const day = dataDay(now())
    const ordersOn = (date: string) => (shop ? Math.round(salesOf(shop, date).pay_orders / 40) : 0)
    return {
      kind: 'wholesale',
      as_of: day,
      customer: { name: '杭州禾木家居' },
      trend: {
        available: true,
        days: daysFrom(addDays(day, -29), day).map((date) => ({
          date,
          orders: ordersOn(date),
          amount: ordersOn(date) * 260,
        })),
      },
      platforms: { available: true, rows: [{ platform: '1688', share: 1 }] },
      items: { available: true, rows: ['折叠收纳箱 45L', '竹纤维洗碗巾'] },
      history: { available: false, reason: '还没有联系记录' },
    }
  }

  return {
    'GET /api/plan/todo/rule-forms': () => RULE_FORMS,

    'GET /api/plan/todo/assignees': (call) => ({ items: colleagues(call) }),

    /** Those of the company, to which a product can be handed on. */
    'GET /api/plan/todo/:id/rows/shops': ({ viewer }, id = '') => ({
      items: companyOf(todos.find(viewer, id).company)?.shops.map(({ code, name }) => ({
        shop_code: code,
        shop_name: name,
      })),
    }),

    'POST /api/plan/todo/:id/rows/opened': ({ viewer }, id = '') => {
      todos.find(viewer, id)
      return { ok: true }
    },

    'POST /api/plan/todo/:id/rows/:action': ({ viewer, body }, id = '', action = '') => {
      if (!isRowAction(action)) throw notFound()
      return todos.answer(viewer, id, action, body)
    },

    'GET /api/plan/todo/:id/recheck': ({ viewer }, id = '') => {
      const todo = todos.find(viewer, id)
      return { todo_id: todo.id, nodes: isEnded(todo) ? nodesOf(todo) : [] }
    },

    'GET /api/plan/todo/:id/evidence': ({ viewer }, id = '') => {
      const todo = todos.find(viewer, id)
      const scripts = ['您好，上次订的货卖得怎么样？', '这周有活动价，需要给您留一批吗？']
      return {
        todo_id: todo.id,
        available: todo.ai,
        evidence: todo.ai ? { execution_package: { scripts, verify: '两周后看订单' } } : null,
      }
    },

    'GET /api/plan/customer-report': (call) => ({
      ok: true,
      reason: '',
      message: '',
      data: customerReport(call),
    }),

    'GET /api/plan/todo-workbench/features': () => ({
      ai_review_enabled: true,
      feedback_enabled: true,
    }),

    'POST /api/plan/todo-workbench/feedback': ({ viewer, body }) => {
      todos.find(viewer, String(body.todo_id))
      return { ok: true }
    },
  }
}
