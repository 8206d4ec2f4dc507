/** Feedback on reminders, and material that the AI has prepared for a task. */
import { nonBlank, isOneOf } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import type { TodoStore } from './todo_store'

const isChoice = isOneOf(['useful', 'not_useful', 'not_needed'])

const CUSTOMER_MATERIALS = {
  scripts: ['您好，上次订的货卖得怎么样？', '这周有活动价，需要给您留一批吗？'],
  alternatives: [{ title: '同款大号', value: 18.5, unit: '元' }],
  verify: '两周后看有没有回来下单',
}
const MATERIALS = {
  steps: ['先核对库存和在途', '和供货商确认价格', '改完截图留底'],
  risk: '大促期间不要改价',
  verify: '一周后看订单和花费',
}

export const createWorkbenchRoutes = (todos: TodoStore): Routes<Call> => ({
  'GET /api/plan/todo/:id/evidence': ({ viewer }, id = '') => {
    const todo = todos.find(viewer, id)
    // The customer alone decides which material is chosen. It is sent only for a task with `ai`
    // set; for the others `evidence` is null.
    const execution_package = todo.customer === null ? MATERIALS : CUSTOMER_MATERIALS
    return {
      todo_id: todo.id,
      available: todo.ai,
      evidence: todo.ai ? { execution_package } : null,
    }
  },

  'GET /api/plan/todo-workbench/features': () => ({
    ai_review_enabled: true,
    feedback_enabled: true,
  }),

  'POST /api/plan/todo-workbench/feedback': ({ viewer, body }) => {
    // The task is looked up before the choice and the reason are checked, so a failure here comes
    // first.
    todos.find(viewer, String(body.todo_id))
    if (!isChoice(body.choice)) throw new Refusal(422, '请先选这条提醒有没有用')
    // The reason is optional: without one its length counts as 0. A text of 200 passes and 201 is
    // refused. The length is in UTF-16 units, so one emoji can count as two.
    if ((nonBlank(body.reason)?.length ?? 0) > 200) throw new Refusal(422, '说明最多 200 个字')
    return { ok: true }
  },
})
