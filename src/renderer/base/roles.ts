/**
 * The role that decides what the signed-in person sees: the account's own role (`homeRole`), or the
 * role that the user views the client as.
 */
import { homeRole } from '../../core/roles'
import { lookup, str } from '../../core/tools/readers'
import type { Me } from '../../shared/records'

export const TD_ROLES = ['hq', 'boss', 'operator', 'admin'] as const
/** The role that decides which screens a person sees. */
export type TdRole = (typeof TD_ROLES)[number]

const ROLE_NAME: Readonly<Record<TdRole, string>> = Object.freeze({
  hq: '总部',
  boss: '分公司老板',
  operator: '运营',
  admin: '平台管理员',
})

const VIEWED_ROLES: Readonly<Record<string, TdRole>> = Object.freeze({
  hq: 'hq',
  branch_boss: 'boss',
  operator: 'operator',
})

export function tdRoleOf(me: Me | null): TdRole | null {
  if (me === null) return null
  const viewed = me.viewing_as === true ? lookup(VIEWED_ROLES, me.view_role) : undefined
  if (viewed !== undefined) return viewed
  const home = homeRole(me.roles)
  return home === 'service' ? 'operator' : home
}

const viewedRoleName = (me: Me) => (me.view_role === 'branch_boss' ? '老板' : '运营')

/** The name of the person's role, for the top bar and screens. */
export function roleNameOf(me: Me | null): string {
  if (me === null) return '未登录'
  if (me.viewing_as === true) {
    return me.view_role === 'hq' ? ROLE_NAME.hq : (me.company_name ?? '') + viewedRoleName(me)
  }
  const role = tdRoleOf(me)
  if (role === null) return '未分配身份'
  return homeRole(me.roles) === 'service' ? '客服' : ROLE_NAME[role]
}

/** Whom the user views the client as, such as 素岩 · 老板; empty for their own view. */
export function viewName(me: Me | null): string {
  if (me?.viewing_as !== true) return ''
  if (me.view_role === 'hq') return ROLE_NAME.hq
  return `${me.company_name || (me.view_company_id ?? '')} · ${viewedRoleName(me)}`
}

/**
 * The OA code of the person's company. While the user views the client as somebody at another
 * company, the code of that company.
 */
export const companyIdOf = (me: Me | null): string | null =>
  (me?.viewing_as === true && me.view_company_id) || me?.company_id || null

/** True while the user views the client as somebody else and can't change anything. */
export const isReadOnly = (me: Me | null): boolean => me?.read_only === true

/**
 * True for people who see others' tasks and reminders but must not change them: administrators, and
 * everybody who views the client as somebody else.
 */
export const isOnlooker = (me: Me | null): boolean =>
  isReadOnly(me) || me?.viewing_as === true || tdRoleOf(me) === 'admin'

const ACCOUNT_ROLES = [
  ['platform_admin', '平台管理员'],
  ['hq', '总部'],
  ['branch_boss', '分公司老板'],
  ['operator', '运营'],
  ['service', '客服'],
] as const
const UNKNOWN_ROLE = '其他角色'

/** Joins the names of an account's roles. All unknown roles together become one 其他角色. */
function rolesText(roles: Me['roles']): string {
  const remaining = new Set<string>(roles.map(({ role }) => role))
  const labels: string[] = []
  for (const [role, label] of ACCOUNT_ROLES) if (remaining.delete(role)) labels.push(label)
  if (remaining.size > 0) labels.push(UNKNOWN_ROLE)
  return labels.join('、')
}

/** The account in one line: company and roles. */
export const identityText = (me: Me): string =>
  [str(me.company_name)?.trim(), rolesText(me.roles)].filter(Boolean).join(' · ')
