import { addDays } from '../../src/core/tools/days'
import { nonBlank } from '../../src/core/tools/readers'
import { seesAll } from './calls'
import type { Call, Viewer } from './calls'
import { companyOf, COMPANIES } from './data/companies'
import type { Company } from './data/companies'
import { dayOf } from './time'

/** Sales figures arrive every night, so they always end with yesterday. */
export const dataDay = (now: number) => addDays(dayOf(now), -1)

export interface Scope {
  /** Null for the whole group. */
  readonly company: Company | null
  readonly companies: readonly Company[]
  /** Another company was asked for than the person may see. */
  readonly forbidden: boolean
}

/** Which companies a question is about: the one it names, as far as the person may see it. */
export function scopeOf({ viewer, query }: Pick<Call, 'viewer' | 'query'>): Scope {
  const asked = companyOf(nonBlank(query.get('company')))
  const own = companyOf(viewer.company)
  const company = seesAll(viewer) ? asked : own
  return {
    company,
    companies: company ? [company] : COMPANIES,
    forbidden: !seesAll(viewer) && asked !== null && asked !== own,
  }
}

export const seesProfit = ({ role }: Viewer) => role === 'hq' || role === 'branch_boss'
