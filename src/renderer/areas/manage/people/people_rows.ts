/** Rows, filters and tiles of the people screen. */
import { formatTime } from '../../../../core/tools/days'
import { NOT_GIVEN } from '../shared/manage_texts'
import { grantText, isActive, isFound, lacksText, roleText } from '../shared/people'
import type { Company, ManagePerson, OrderGrant } from '../shared/people'

export interface PersonRow {
  readonly person: ManagePerson
  readonly company: string | null
  readonly roles: string
  readonly state: '启用' | '停用'
  readonly lastSeen: string
  /** The missing fields; null if the record is complete. */
  readonly lacks: string | null
  readonly grant: string
}

export interface PeopleFilters {
  readonly role: string
  readonly status: string
  readonly keyword: string
}
export const NO_FILTERS: PeopleFilters = Object.freeze({ role: '', status: '', keyword: '' })

export const ROLE_OPTIONS = [
  { value: '', label: '全部角色' },
  { value: 'hq', label: '总部' },
  { value: 'branch_boss', label: '分公司老板' },
  { value: 'operator', label: '运营' },
  { value: 'service', label: '客服' },
  { value: 'platform_admin', label: '平台管理员' },
]
export const STATUS_OPTIONS = [
  { value: '', label: '全部状态' },
  { value: 'active', label: '启用' },
  { value: 'disabled', label: '停用' },
]

export const passes = (
  { name, personNo, email, companyName, roles, status }: ManagePerson,
  filters: PeopleFilters,
): boolean =>
  (filters.status === '' || status === filters.status) &&
  (filters.role === '' || roles.includes(filters.role)) &&
  isFound(filters.keyword, [name, personNo, email, companyName])

/** Companies and order upload grants (订单上传授权), which complete the rows of the people. */
export interface OtherLists {
  readonly companies: readonly Company[] | null
  readonly grants: readonly OrderGrant[] | null
  /** Shown in place of each grant while `grants` is null. */
  readonly noGrants: string
}

export const rowOf = (
  person: ManagePerson,
  { companies, grants, noGrants }: OtherLists,
): PersonRow => ({
  person,
  company: person.companyName ?? companies?.find(({ id }) => id === person.companyId)?.name ?? null,
  roles: roleText(person),
  state: isActive(person) ? '启用' : '停用',
  lastSeen: person.lastSeenAt === null ? NOT_GIVEN : formatTime(person.lastSeenAt),
  lacks: person.pending ? lacksText(person) : null,
  grant: grants ? grantText(grants.find(({ personNo }) => personNo === person.personNo)) : noGrants,
})

/** The short form of a grant for its tag; the tooltip has the full text. */
export const grantLabel = (grant: string) =>
  ['已授权', '未授权'].find((word) => grant.startsWith(word)) ?? grant

export const completeness = ({ lacks }: PersonRow) =>
  lacks === null ? '已补全' : `待补全：${lacks}`

export const peopleTiles = (people: readonly ManagePerson[] | null) => {
  const count = (test: (person: ManagePerson) => boolean) =>
    people === null ? null : people.filter(test).length
  return {
    all: people?.length ?? null,
    active: count(isActive),
    pending: count(({ pending }) => pending),
    unseen: count(({ lastSeenAt }) => lastSeenAt === null),
  }
}
