/** What else administrators check: shops without owner, views to enter. */
import {
  allEntries,
  nonBlank,
  itemsOf,
  num,
  obj,
  isOneOf,
  str,
} from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

/** Shops without owner in all companies. The counts are null until each company was checked. */
export interface OwnerGaps {
  readonly shops: number | null
  /** Tasks of the last days that nobody has, as their shop has no owner. */
  readonly waiting: number | null
  /** The companies whose check isn't complete. */
  readonly missing: string
}

/** Takes one answer of each company. */
export function ownerGapsOf(responses: readonly unknown[]): OwnerGaps | null {
  const companies = allEntries(responses, obj)
  if (companies === null) return null
  const sumOf = (field: string) => {
    const counts = companies.map((each) => (each.shops_ok === true ? num(each[field]) : null))
    return counts.reduce((sum, count) => (sum === null || count === null ? null : sum + count), 0)
  }
  const [shops, waiting] = [sumOf('shops_without_owner'), sumOf('unassigned_7d')]
  const isComplete = shops !== null && waiting !== null
  return {
    shops: isComplete ? shops : null,
    waiting: isComplete ? waiting : null,
    missing: companies
      .filter(({ shops_ok }) => shops_ok !== true)
      .map(({ company }) => nonBlank(obj(company)?.name) ?? '公司名称未提供')
      .join('、'),
  }
}

const isViewRole = isOneOf(['operator', 'boss', 'hq'])
const viewRoleOf = shape({
  role: (value) => (isViewRole(value) ? (value as string) : null),
  role_name: str,
})
const viewCompanyOf = shape({
  company_id: str,
  company_name: str,
  roles: (value) => allEntries(value, viewRoleOf),
})

/** Each company with each of its roles. One that can't be read makes all of them doubtful. */
export const viewChoicesOf = (response: unknown) =>
  allEntries(itemsOf(response), viewCompanyOf)?.flatMap(choicesIn) ?? null

const choicesIn = ({ company_id, company_name, roles }: Accepted<typeof viewCompanyOf>) =>
  roles.map(({ role, role_name }) => ({
    value: `${company_id}:${role}`,
    label: `${company_name} · ${role_name}`,
    company: company_id,
    role,
  }))
