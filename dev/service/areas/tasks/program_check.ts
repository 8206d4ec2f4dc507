/**
 * The automatic check of submitted work, based on the companies' data. It helps to decide whether
 * to accept the work.
 */
import { lookup } from '../../../../src/core/tools/readers'
import { createRandom } from '../../data/random'
import type { Todo } from './todo'

const METRICS: Readonly<Record<string, string>> = {
  催发货: '没发出的订单',
  补货: '库存可卖天数',
  推广: '近 3 天推广花费',
  售后: '退款率（%）',
  清仓: '库存件数',
}

/**
 * Empty unless the task comes from the companies' data, and its work has been submitted and isn't
 * waiting for the source system's confirmation.
 */
export function programCheck(todo: Todo) {
  if (todo.source !== 'biz' || todo.checking !== 'submit' || todo.syncing) return {}
  const random = createRandom(todo.id)
  const isReady = random.happens(0.65)
  const before_value = random.integer(12, 90)
  const check_value = isReady ? Math.round(before_value * (0.6 + random.next())) : null
  return {
    check_state: isReady ? 'checked' : 'waiting',
    check_state_label: isReady ? '程序已核对' : '等明早的数据',
    check_ready: isReady,
    check_snapshots: [
      { metric_label: lookup(METRICS, todo.module) ?? '近 7 天订单', before_value, check_value },
    ],
  }
}
