/** What the service watches about itself, by the names that administrators know. */
import { filled, num, obj, own } from '../../../../core/tools/readers'

const SIGNAL_NAMES: Readonly<Record<string, string>> = Object.freeze({
  db: '库健康',
  database: '库健康',
  db_health: '库健康',
  database_health: '库健康',
  scheduler: '调度',
  scheduler_health: '调度',
  heartbeat: '本机心跳',
  local_heartbeat: '本机心跳',
  backlog: '消息积压',
  hub_backlog: '消息积压',
  message_backlog: '消息积压',
  failure_rate: '消息失败率',
  hub_failure_rate: '消息失败率',
  message_failure_rate: '消息失败率',
})
const KNOWN_NAMES = new Set(Object.values(SIGNAL_NAMES))

export const signalName = (key: string, label: string): string =>
  own(SIGNAL_NAMES, key) ?? (KNOWN_NAMES.has(label) ? label : '其他监控项')

/** Whether a heartbeat was asked for but never came. */
export function missingHeartbeat(key: string, value: unknown): boolean {
  const sample = obj(value)
  if ((key !== 'heartbeat' && key !== 'local_heartbeat') || sample === null) return false
  return (
    ('age_seconds' in sample || 'expires_at' in sample) &&
    num(sample.age_seconds) === null &&
    filled(sample.expires_at) === null
  )
}
