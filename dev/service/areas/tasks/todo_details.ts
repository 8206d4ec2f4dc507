import { addDays } from '../../../../src/core/tools/days'
import { kept, whole } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { daysFrom, salesOf } from '../../data/sales'
import { colleagueOf } from '../../data/staff'
import type { Routes } from '../../router'
import { dataDay, scopeOf } from '../../scope'
import { dayOf } from '../../time'
import { RULE_FORMS } from './rule_forms'
import { ENDED } from './todo_book'
import type { TodoBook } from './todo_book'

const RECHECK_DAYS = [7, 14, 28]

/** What stands around a to-do: who may take it, its form, its evidence, how it turned out. */
export function createTodoDetailRoutes(now: () => number, todos: TodoBook): Routes<Call> {
  const colleagues = (call: Call) =>
    scopeOf(call).companies.flatMap(({ id, name }) =>
      (['operator', 'branch_boss'] as const).map((role) => ({
        ...colleagueOf(role, id),
        company_id: id,
        company_name: name,
      })),
    )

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

    'POST /api/plan/todo/batch-assign': ({ viewer, body }) => {
      const ids = kept(body.todo_ids, whole)
      for (const id of ids) todos.act(viewer, String(id), 'assign', body)
      return { ok: true, changed: ids.length }
    },

    'GET /api/plan/todo/:id/rows/shops': ({ viewer }, id = '') => {
      const { shop } = todos.find(viewer, id)
      return { items: shop ? [{ shop_code: shop.code, shop_name: shop.name }] : [] }
    },

    'GET /api/plan/todo/:id/recheck': ({ viewer }, id = '') => {
      const todo = todos.find(viewer, id)
      const ended = ENDED.includes(todo.status) ? dayOf(todo.updatedAt) : null
      return {
        todo_id: todo.id,
        nodes: (ended ? RECHECK_DAYS : []).map((days) => {
          const due = addDays(ended ?? '', days)
          const isDue = due <= dayOf(now())
          return {
            recheck_day: days,
            due_date: due,
            verdict: isDue ? 'effective' : '',
            verdict_label: isDue ? '见效' : '待回查',
            verdict_text: isDue ? '订单比办理前多了一成' : '',
            source: '经营分析',
          }
        }),
      }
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
