import { addDays } from '../../src/core/tools/days'
import { nonBlank } from '../../src/core/tools/readers'
import { seesAll } from './calls'
import type { Call, Viewer } from './calls'
import { companyOf, COMPANIES } from './data/companies'
import type { Company } from './data/companies'
import { dayOf } from './time'

/** Sales figures arrive every night, so the latest ones are from yesterday. */
export const dataDay = (now: number) => addDays(dayOf(now), -1)

export interface Scope {
  /** Null for the whole group. */
  readonly company: Company | null
  readonly companies: readonly Company[]
  /** Whether the request names a company that the person may not see. */
  readonly forbidden: boolean
}

/**
 * The companies that a request covers: the one that it names, or all. People who see only one
 * company always get their own.
 */
export function scopeOf({ viewer, query }: Pick<Call, 'viewer' | 'query'>): Scope {
  const requested = companyOf(nonBlank(query.get('company')))
  const own = companyOf(viewer.company)
  const company = seesAll(viewer) ? requested : own
  return {
    company,
    companies: company ? [company] : COMPANIES,
    forbidden: !seesAll(viewer) && requested !== null && requested !== own,
  }
}

export const seesProfit = ({ role }: Viewer) => role === 'hq' || role === 'branch_boss'
