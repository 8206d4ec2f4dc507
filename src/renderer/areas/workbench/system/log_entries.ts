/** Today's operation log, as the service writes it and as people read it. */
import { filled, itemsOf, kept, own, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import type { LogEntry } from './log_counts'

export interface LogRow extends LogEntry {
  readonly key: string
  readonly actor: string
  readonly role: string
  readonly action: string
  readonly target: string
  readonly result: string
}

const SYSTEM = /^(system|系统)$/
const PERSON =
  /^(person|human|operator|(branch_)?boss|hq|(platform_)?admin|运营|客服|(分公司)?老板|总部|平台管理员)$/

const roleOf = ({ actor_roles, actor_role, role, actor_type }: Rec) =>
  Array.isArray(actor_roles)
    ? kept(actor_roles, str).join('、')
    : text(actor_roles ?? actor_role ?? role ?? actor_type)

/** Whether a person did it; null when the roles don't tell. */
function isHuman(role: string): boolean | null {
  const parts = role.split(/[、,，\s]+/)
  if (parts.some((part) => SYSTEM.test(part))) return false
  return parts.some((part) => PERSON.test(part)) || null
}

/** What didn't succeed has failed, though it has the word in it; "token" says nothing of being ok. */
const FAILED = /失败|[未没不](?:有|能)?成功|failure|error|failed|unsuccess/i
const SUCCEEDED = /成功|success|(?<![a-z])ok(?![a-z])/i

function hasFailed(success: unknown, result: string): boolean | null {
  if (typeof success === 'boolean') return !success
  if (FAILED.test(result)) return true
  return SUCCEEDED.test(result) ? false : null
}

const RESULT_WORDS = { ok: '成功', failed: '失败' }

function logRowOf(raw: Rec, at: number): LogRow {
  const role = roleOf(raw)
  const human = isHuman(role)
  const result = text(raw.result_text ?? raw.result)
  return {
    key: `${text(raw.id)}-${String(at)}`,
    at: text(raw.time ?? raw.created_at),
    actor: filled(raw.actor_name) ?? (human === false ? '系统' : '操作人暂未提供'),
    role,
    action: filled(raw.action) ?? '操作暂未提供',
    target: filled(raw.target ?? raw.target_name) ?? '未填写对象',
    result: own(RESULT_WORDS, result) ?? filled(result) ?? '结果暂未提供',
    human,
    failed: hasFailed(raw.success, result),
  }
}

export const logRowsOf = (answer: unknown): LogRow[] | null =>
  itemsOf(answer)?.map(logRowOf) ?? null
