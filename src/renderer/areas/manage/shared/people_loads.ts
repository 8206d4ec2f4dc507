/** The people whom one may see, their companies, and who may upload orders. */
import { createLoad } from '../../../base/models/load'
import { readAnswer } from '../../../base/models/loaded'
import type { ScreenMeans } from '../../../base/models/screen_means'
import { tdRoleOf } from '../../../base/roles'
import type { ManageApi } from './manage_api'
import { failureText } from './manage_words'
import { companiesOf, grantsOf, peopleOf } from './people'

export interface PeopleLoadsDeps extends Pick<ScreenMeans, 'person' | 'view'> {
  readonly manage: ManageApi
}

/** They follow the company that the top bar has in view, also where it can't be chosen. */
export function createPeopleLoads({ manage, person, view }: PeopleLoadsDeps) {
  const scope = () => view.company
  /** The service is asked for one company; its answer is narrowed down once more. */
  const ofCompany =
    <T extends { readonly companyId: string | null }>(
      read: (answer: unknown) => readonly T[] | null,
      company: string,
    ) =>
    (answer: unknown) =>
      read(answer)?.filter(({ companyId }) => company === '' || companyId === company) ?? null

  const people = createLoad({
    scope,
    ask: async (company) =>
      readAnswer(await manage.people(company), ofCompany(peopleOf, company), failureText),
  })
  const companies = createLoad({
    ask: async () => readAnswer(await manage.companies(), companiesOf, failureText),
  })
  const grants = createLoad({
    scope,
    ask: async (company) =>
      readAnswer(await manage.grants(), ofCompany(grantsOf, company), failureText),
  })

  return Object.freeze({
    people,
    companies,
    grants,
    /** Whose people are shown. */
    scopeText(): string {
      const { company } = view
      if (company !== '')
        return companies.state.data?.find(({ id }) => id === company)?.name ?? '所选公司'
      const role = tdRoleOf(person())
      return role === 'hq' || role === 'admin' ? '全集团' : (person()?.company_name ?? '本公司')
    },
  })
}

export type PeopleLoads = ReturnType<typeof createPeopleLoads>
