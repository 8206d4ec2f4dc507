/** The checks that the service runs on itself, under the names that administrators know. */
import { allEntries, nonBlank, num, obj, lookup } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'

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
  lookup(SIGNAL_NAMES, key) ?? (KNOWN_NAMES.has(label) ? label : '其他监控项')

/** Whether `value` is the sample of a heartbeat check and has time fields, but all are empty. */
export function missingHeartbeat(key: string, value: unknown): boolean {
  const sample = obj(value)
  if ((key !== 'heartbeat' && key !== 'local_heartbeat') || sample === null) return false
  return (
    ('age_seconds' in sample || 'expires_at' in sample) &&
    num(sample.age_seconds) === null &&
    nonBlank(sample.expires_at) === null
  )
}

/** The states and their explanations, in the order in which the checks are listed. */
const STATES = {
  异常: '检查发现异常，请查看详情并核对。',
  没取到: '暂时没取到检查结果，请稍后重新检查。',
  正常: '本次检查未发现异常。',
}
type State = keyof typeof STATES
const RANKS = Object.keys(STATES)

export interface Signal {
  readonly key: string
  readonly name: string
  readonly state: State
  readonly explanation: string
  /** The measured value, as the service sent it. */
  readonly value: unknown
}

function stateOf(key: string, { value, breached, error }: Rec): State {
  const isMissing = (value ?? null) === null || typeof breached !== 'boolean' || Boolean(error)
  if (isMissing || missingHeartbeat(key, value)) return '没取到'
  return breached ? '异常' : '正常'
}

function signalOf(raw: Rec, at: number): Signal {
  const key = text(raw.name ?? raw.key)
  const state = stateOf(key, raw)
  return {
    key: `${key}-${String(at)}`,
    name: signalName(key, text(raw.label)),
    state,
    explanation: STATES[state],
    value: raw.value,
  }
}

/** The results of the latest checks; null for a malformed response. */
export function monitorOf(response: unknown) {
  const signals = allEntries(response, obj) ?? allEntries(obj(response)?.signals, obj)
  return (
    signals && {
      sampledAt: text(obj(response)?.sampled_at),
      signals: signals
        .map(signalOf)
        .sort((a, b) => RANKS.indexOf(a.state) - RANKS.indexOf(b.state)),
    }
  )
}
