/** Loads the people whom the user may see, their companies, and who may upload orders. */
import { nonBlank } from '../../../../core/tools/readers'
import type { Me } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { tdRoleOf } from '../../../base/roles'
import { failureText } from '../shared/manage_texts'
import { companiesOf, grantsOf, peopleOf } from '../shared/people'
import type { ManageApi } from './manage_api'

export interface CompaniesDeps extends Pick<ScreenDeps, 'person' | 'view'> {
  readonly manage: Pick<ManageApi, 'companies'>
}
export interface PeopleLoadsDeps extends CompaniesDeps {
  readonly manage: ManageApi
}

/**
 * Names the part of the group that a person may see, regardless of the company selected in the top
 * bar.
 */
export function ownScopeText(me: Me | null): string {
  const role = tdRoleOf(me)
  return role === 'hq' || role === 'admin' ? '全集团' : (nonBlank(me?.company_name) ?? '本公司')
}

/** Loads the companies only, for screens that show no people. */
export function createCompanies({ manage, person, view }: CompaniesDeps) {
  const companies = createLoad({
    ask: async () => readResponse(await manage.companies(), companiesOf, failureText),
  })
  const nameOf = (company: string) =>
    companies.state.data?.find(({ id }) => id === company)?.name ?? null

  return Object.freeze({
    companies,
    nameOf,
    /** The name of the company or group whose data are shown. */
    scopeText: (): string =>
      view.company === '' ? ownScopeText(person()) : (nameOf(view.company) ?? '所选公司'),
  })
}

/** Loads people and grants for the company selected in the top bar. */
export function createPeopleLoads(deps: PeopleLoadsDeps) {
  const { manage, view } = deps
  const { companies, scopeText } = createCompanies(deps)
  const scope = () => view.company
  /**
   * Keeps the entries of the selected company, as the service returns the grants of all companies.
   */
  const ofCompany =
    <T extends { readonly companyId: string | null }>(
      read: (response: unknown) => readonly T[] | null,
      company: string,
    ) =>
    (response: unknown) =>
      read(response)?.filter(({ companyId }) => company === '' || companyId === company) ?? null

  const people = createLoad({
    scope,
    ask: async (company) =>
      readResponse(await manage.people(company), ofCompany(peopleOf, company), failureText),
  })
  const grants = createLoad({
    scope,
    ask: async (company) =>
      readResponse(await manage.grants(), ofCompany(grantsOf, company), failureText),
  })

  return Object.freeze({ people, companies, grants, scopeText })
}
