/** An entry of the operation log: who did what in the service, and the result. */
import { nonBlank, validEntries, num, obj, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'

export interface LogEntry {
  readonly id: string
  readonly time: string
  /** Empty for actions of the service itself, and if the name is missing. */
  readonly actor: string
  readonly roles: string
  /** True for a person, false for the service itself; null if the roles don't show it. */
  readonly human: boolean | null
  readonly company: string
  readonly companyId: string
  readonly action: string
  readonly target: string
  readonly result: string
  /** True only for the plain result "ok"; the log screen shows everything else as failed. */
  readonly isOk: boolean
  /** For counting failures: null if the result is neither a clear success nor a clear failure. */
  readonly failed: boolean | null
  readonly source: string
  readonly module: string
  readonly summary: string
  readonly reason: string
  /** How often the same action occurred within ten minutes. */
  readonly repeats: number
  readonly details: readonly { readonly label: string; readonly value: string }[]
}

const SYSTEM = /^(system|系统)$/
const PERSON =
  /^(person|human|operator|(branch_)?boss|hq|(platform_)?admin|运营|客服|(分公司)?老板|总部|平台管理员)$/

const rolesOf = ({ actor_roles, actor_role, role, actor_type }: Rec) =>
  Array.isArray(actor_roles)
    ? validEntries(actor_roles, str).join('、')
    : text(actor_roles ?? actor_role ?? role ?? actor_type)

function isHuman(roles: string): boolean | null {
  const parts = roles.split(/[、,，\s]+/)
  if (parts.some((part) => SYSTEM.test(part))) return false
  return parts.some((part) => PERSON.test(part)) || null
}

/** Tested before `SUCCEEDED`, as 没成功 and "unsuccessful" contain a word for success. */
const FAILED = /失败|[未没不](?:有|能)?成功|failure|error|failed|unsuccess/i
/** Matches "ok" only as a word of its own, not in "token". */
const SUCCEEDED = /成功|success|(?<![a-z])ok(?![a-z])/i

function hasFailed(success: unknown, result: string): boolean | null {
  if (typeof success === 'boolean') return !success
  if (FAILED.test(result)) return true
  return SUCCEEDED.test(result) ? false : null
}

export function logEntryOf(raw: Rec): LogEntry {
  const roles = rolesOf(raw)
  const result = text(raw.result_text ?? raw.result)
  return Object.freeze({
    // Entries without an id get one from their content, as lists need a unique key for each row.
    id: String(raw.id ?? JSON.stringify(raw)),
    time: text(raw.time ?? raw.created_at),
    actor: text(raw.actor_name),
    roles,
    human: isHuman(roles),
    company: text(raw.actor_company),
    companyId: nonBlank(raw.actor_company_id) ?? text(raw.company_id),
    action: text(raw.action),
    target: text(raw.target ?? raw.target_name),
    result,
    isOk: raw.result === 'ok',
    failed: hasFailed(raw.success, result),
    source: text(raw.source),
    module: text(raw.module),
    summary: text(raw.summary),
    reason: text(raw.reason),
    repeats: num(raw.repeat_count) ?? 0,
    details: validEntries(raw.detail, obj).map(({ label, value }) => ({
      label: text(label),
      value: text(value),
    })),
  })
}
