/**
 * Parses people, companies and order-upload grants, and formats them for the management screens.
 */
import { instantOf } from '../../../../core/tools/days'
import { allEntries, nonBlank, bool, idOf, obj, lookup, str } from '../../../../core/tools/readers'
import { from, shape } from '../../../../core/tools/shapes'
import type { Accepted, Reader } from '../../../../core/tools/shapes'

const time = (value: unknown) => (instantOf(value) === null ? null : str(value))

const personOf = shape(
  {
    id: idOf,
    personNo: nonBlank,
    name: nonBlank,
    /** "active" if the account is enabled. */
    status: nonBlank,
    /** Whether the person's record is still incomplete. */
    pending: bool,
    roles: (value) => allEntries(value, (entry) => nonBlank(obj(entry)?.role)),
  },
  { companyId: nonBlank, companyName: nonBlank, email: nonBlank, lastSeenAt: time },
)
export type ManagePerson = Accepted<typeof personOf>

/** Whether a person may upload orders, and who granted it. */
const grantOf = shape(
  {
    personId: idOf,
    personNo: nonBlank,
    name: nonBlank,
    companyId: nonBlank,
    status: nonBlank,
    granted: bool,
  },
  { companyName: nonBlank, grantedBy: from('granted_by_name', nonBlank), grantedAt: time },
)
export type OrderGrant = Accepted<typeof grantOf>

/** Parses a list; null if a single entry is malformed. */
const itemsOf =
  <T>(read: Reader<T | null>) =>
  (response: unknown): readonly T[] | null =>
    allEntries(obj(response)?.items, read)
export const peopleOf = itemsOf(personOf)
export const grantsOf = itemsOf(grantOf)

const companyOf = shape({ id: nonBlank, name: nonBlank })
export type Company = Accepted<typeof companyOf>

export const ROLE_NAMES: Readonly<Record<string, string>> = {
  hq: '总部',
  boss: '分公司老板',
  branch_boss: '分公司老板',
  operator: '运营',
  service: '客服',
  admin: '平台管理员',
  platform_admin: '平台管理员',
}

const SEPARATORS = /\s*[·、/|]\s*|\s+/

/** Shortens a repeated name, such as "素岩 · 素岩". */
export function companyNameOf(text: string): string {
  const name = text.trim()
  const parts = name.split(SEPARATORS)
  return parts.every((part) => part === parts[0]) ? (parts[0] ?? name) : name
}

const isHeadOffice = ({ id }: Company) => id.toUpperCase() === 'HQ'

/**
 * Parses the companies without duplicates. If the head office has the same name as a company, only
 * the company is kept.
 */
export function companiesOf(response: unknown): readonly Company[] | null {
  const read = allEntries(response, companyOf)
  return (
    read?.reduce<readonly Company[]>((unique, { id: companyId, name: given }) => {
      const company = { id: companyId, name: companyNameOf(given) }
      const same = unique.find(({ id, name }) => id === company.id || name === company.name)
      if (!same) return [...unique, company]
      const isReplaced = isHeadOffice(same) && !isHeadOffice(company)
      return isReplaced ? unique.map((each) => (each === same ? company : each)) : unique
    }, []) ?? null
  )
}

export const isActive = ({ status }: { readonly status: string }) => status === 'active'

export const companyText = (name: string | null) =>
  name === null ? '公司暂未提供' : companyNameOf(name)

export const roleText = ({ roles }: ManagePerson): string =>
  roles.map((role) => lookup(ROLE_NAMES, role) ?? '其他身份').join('、') || '未分配角色'

/** The missing fields of a person's record. */
export const lacksText = ({ companyId, email }: ManagePerson): string =>
  [companyId === null && '公司', email === null && '邮箱'].filter(Boolean).join('、')

export function grantText(grant: OrderGrant | undefined): string {
  if (!grant?.granted) return '未授权'
  const day = grant.grantedAt?.slice(0, 10) ?? '授权日期暂未提供'
  return `已授权 · ${grant.grantedBy ?? '授权人暂未提供'} · ${day}`
}

/**
 * Whether the keyword occurs in the texts. They are joined with spaces, so that a person is also
 * found by name and number together.
 */
export const isFound = (keyword: string, texts: readonly (string | null)[]): boolean =>
  texts
    .map((text) => text ?? '')
    .join(' ')
    .includes(keyword.trim())
