/** What the data say of work that somebody has handed in, before a boss looks at it. */
import { createChance } from '../../data/chance'
import type { Todo } from './todo'

const METRICS = [
  { metric: 'stock_days', metric_label: '库存可卖天数' },
  { metric: 'ad_cost', metric_label: '近 3 天推广花费' },
  { metric: 'refund_rate', metric_label: '退款率' },
]

/** Nothing for what people gave each other by hand. */
export function programCheck(todo: Todo) {
  if (todo.source !== 'biz' || todo.checking !== 'submit' || todo.syncing) return {}
  const chance = createChance(todo.id)
  const isReady = chance.happens(0.65)
  const before_value = chance.whole(12, 90)
  const check_value = isReady ? Math.round(before_value * (0.6 + chance.next())) : null
  return {
    check_state: isReady ? 'checked' : 'waiting',
    check_state_label: isReady ? '程序已核对' : '等明早的数据',
    check_ready: isReady,
    check_snapshots: [{ ...chance.pick(METRICS), before_value, check_value }],
  }
}
