/** For tests only: the lists of the management screens as the service sends them. */
import { responseOf } from '../../../../shared/testing'
import type { ManageApi } from './manage_api'

type Fields = Readonly<Record<string, unknown>>

export const dataResponse = (data: unknown, status = 200) => responseOf(status, { data })

export const personWire = ({ id, ...more }: Fields & { readonly id: number }) => ({
  id,
  person_no: `N${id}`,
  name: `P${id}`,
  status: 'active',
  pending: false,
  company_id: 'SH01',
  email: 'a@b',
  roles: [],
  ...more,
})

export const grantWire = ({ person_id, ...more }: Fields & { readonly person_id: number }) => ({
  person_id,
  person_no: `N${person_id}`,
  name: `P${person_id}`,
  company_id: 'SH01',
  status: 'active',
  granted: false,
  ...more,
})

/** The list that each request returns, or the HTTP status with which it fails. */
type Lists = Partial<Record<'people' | 'companies' | 'grants', readonly Fields[] | number>>

export function manageResponses({ people = [], companies = [], grants = [] }: Lists): ManageApi {
  const reply = (list: readonly Fields[] | number, data: unknown) =>
    Promise.resolve(typeof list === 'number' ? dataResponse(null, list) : dataResponse(data))
  return {
    people: () => reply(people, { items: people }),
    companies: () => reply(companies, companies),
    grants: () => reply(grants, { items: grants }),
  }
}
