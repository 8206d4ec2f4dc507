/** For tests and the gallery: sample tasks, rows and responses in the service's format. */
import type { Rec } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'
import { okResponse } from '../../../../shared/testing'
import { cardRowsOf } from '../shared/card_rows'
import { taskOf } from '../shared/task'
import type { Task } from '../shared/task'
import type { TaskActionDeps } from './task_action'
import type { TaskCreationDeps } from './task_creation'

export const sentTask = (more: object = {}): Rec => ({
  id: 2041,
  title: '核对上周退款订单：橙溪 1688 旗舰店',
  detail: '',
  status: 'in_progress',
  actions: [],
  ...more,
})
export const sampleTask = (more: object = {}) => taskOf(sentTask(more)) as Task

/** Makes rows in the service's format. Each argument overrides fields of one row. */
export const sentRows = (...rows: object[]) =>
  rows.map((more, at) => ({
    row_key: `row${at}`,
    stage: 1,
    revision: 3,
    columns: {},
    actions: ['handle', 'accept', 'reject'],
    ...more,
  }))

export const sampleRows = (...rows: object[]) => cardRowsOf(sentRows(...rows))

export const SAMPLE_FORMS = {
  goods_stale: {
    title: '滞销处理结果',
    fields: [
      {
        key: 'decision',
        label: '怎么处理',
        type: 'single',
        options: ['清仓', '调拨', '保留'],
        required: true,
      },
      {
        key: 'until',
        label: '哪天前处理完',
        type: 'date',
        required_when: { key: 'decision', value: '清仓' },
      },
      { key: 'channels', label: '在哪里卖', type: 'multi', options: ['天猫', '1688', '抖音'] },
      { key: 'told', label: '通知过仓库', type: 'bool', required: true },
      { key: 'order', label: '调拨单号', type: 'text', max_len: 20 },
      { key: 'note', label: '说明', type: 'text', max_len: 200 },
    ],
  },
}

const LISTS: Readonly<Record<string, unknown>> = {
  ruleForms: SAMPLE_FORMS,
  rowShops: { items: [{ shop_code: 'tm_chengxi', shop_name: '橙溪天猫旗舰店' }] },
  assignees: {
    items: [
      { id: 1, name: '程小溪', company_name: '橙溪' },
      { id: 2, name: '顾明岩', company_name: '素岩' },
    ],
  },
}

type Todos = TaskActionDeps['todos'] & TaskCreationDeps['todos']

/**
 * A fake of the task API. `respond` gets the name and the arguments of each request. If it returns
 * undefined, the request succeeds with sample data.
 */
export const sampleTodos = (
  respond: (request: string, details: unknown[]) => Promise<ApiResult | undefined>,
) =>
  new Proxy({} as Todos, {
    get:
      (_, request: string) =>
      async (...details: unknown[]) =>
        (await respond(request, details)) ?? okResponse(LISTS[request] ?? {}),
  })
