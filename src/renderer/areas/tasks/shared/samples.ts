/** For the gallery and for tests: tasks as the service sends them, and a service that takes all. */
import { answered } from '../../../../shared/testing'
import { taskOf } from './task'
import type { TodoTask } from './task'
import type { TodoApi } from './todo_api'

/**
 * Overrides use the service's field names, such as `due_date`. The cast hides that `taskOf`
 * returns null if an override breaks a required field.
 */
export const sampleTask = (more: object = {}) =>
  taskOf({
    id: 2041,
    title: '核对上周退款订单：橙溪 1688 旗舰店',
    detail: '',
    status: 'in_progress',
    actions: [],
    ...more,
  }) as TodoTask

const taken = () => Promise.resolve(answered({}))

/**
 * `satisfies` checks these methods against the API while keeping their exact types, so
 * `sampleTodos` can leave out methods that its users don't need.
 */
export const sampleTodos = {
  claim: taken,
  report: taken,
  submit: taken,
  block: taken,
  resume: taken,
  drop: taken,
  assign: taken,
  approve: taken,
  reject: taken,
  accept: taken,
  reopen: taken,
  syncResolve: taken,
  rowAction: taken,
  ruleForms: taken,
  // Unlike the actions, the two lists need entries, so that there is something to choose from.
  rowShops: () =>
    Promise.resolve(answered({ items: [{ shop_code: 'tm_a', shop_name: '天猫旗舰店' }] })),
  assignees: () =>
    Promise.resolve(
      answered({
        items: [
          { id: 1, name: '程小溪', company_name: '橙溪' },
          { id: 2, name: '顾明岩', company_name: '素岩' },
        ],
      }),
    ),
} satisfies Partial<TodoApi>
