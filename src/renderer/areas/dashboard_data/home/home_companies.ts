/** The companies whose home page the user may open: GET /api/home/companies. */
import { nonBlank, isObj, validEntries } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

/**
 * Lower-case letters, digits and underscores only, 1 to 32 characters: `sh_03` passes, `SH03` and
 * an empty text don't.
 */
const COMPANY_ID = /^[a-z0-9_]{1,32}$/
const NAME_MAX = 64
const MAX_COMPANIES = 20

const readCompany = shape({
  companyId: (id) => (typeof id === 'string' && COMPANY_ID.test(id) ? id : null),
  companyName: (value) => {
    const name = nonBlank(value)
    return name !== null && name.length <= NAME_MAX ? name : null
  },
})

export interface HomeCompanies {
  readonly state: 'ok' | 'hidden' | 'unavailable'
  readonly isHq: boolean
  readonly items: readonly Accepted<typeof readCompany>[]
}

const none = (state: HomeCompanies['state']): HomeCompanies =>
  Object.freeze({ state, isHq: false, items: [] })

export function parseCompanies(response: unknown): HomeCompanies {
  if (!isObj(response)) return none('unavailable')
  // Any state other than `ok` gives an empty list, and an unknown one counts as `unavailable`.
  if (response.state !== 'ok') return none(response.state === 'hidden' ? 'hidden' : 'unavailable')
  // Keyed by id, so the first of two entries with the same id wins and the order of the response
  // is kept. The limit of 20 is applied after this, so duplicates take up none of the places.
  const companies = new Map<string, Accepted<typeof readCompany>>()
  for (const company of validEntries(response.items, readCompany))
    if (!companies.has(company.companyId)) companies.set(company.companyId, company)
  return Object.freeze({
    state: 'ok',
    isHq: response.is_hq === true,
    items: [...companies.values()].slice(0, MAX_COMPANIES),
  })
}
