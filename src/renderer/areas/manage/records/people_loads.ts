/** The people whom one may see, their companies, and who may upload orders. */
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

/** How much of the group somebody sees, whatever the top bar has in view. */
export function ownScopeText(me: Me | null): string {
  const role = tdRoleOf(me)
  return role === 'hq' || role === 'admin' ? '全集团' : (nonBlank(me?.company_name) ?? '本公司')
}

/** The companies by name, for screens that show no people. */
export function createCompanies({ manage, person, view }: CompaniesDeps) {
  const companies = createLoad({
    ask: async () => readResponse(await manage.companies(), companiesOf, failureText),
  })
  const nameOf = (company: string) =>
    companies.state.data?.find(({ id }) => id === company)?.name ?? null

  return Object.freeze({
    companies,
    nameOf,
    /** Whose data are shown. */
    scopeText: (): string =>
      view.company === '' ? ownScopeText(person()) : (nameOf(view.company) ?? '所选公司'),
  })
}

/** They follow the company that the top bar has in view, also where it can't be chosen. */
export function createPeopleLoads(deps: PeopleLoadsDeps) {
  const { manage, view } = deps
  const { companies, scopeText } = createCompanies(deps)
  const scope = () => view.company
  /** The service is asked for one company; its answer is narrowed down once more. */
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
