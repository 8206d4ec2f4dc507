import { allEntries, nonBlank, num, obj } from '../../../../core/tools/readers'

/** Shops without an owner in all companies. Both counts are null if one is incomplete. */
export interface OwnerGaps {
  readonly shops: number | null
  /** Tasks of the last 7 days that are unassigned because their shop has no owner. */
  readonly waiting: number | null
  /** The names of the companies whose check is incomplete. */
  readonly missing: string
}

/** Sums up the responses, one for each company. */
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
