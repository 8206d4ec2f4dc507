import { api } from '../../../base/requests/api'

/** The lists that several management screens read. */
export const manageApi = Object.freeze({
  /** An empty company stands for the whole group. */
  people: (company: string) =>
    api.get('/api/admin/persons', company === '' ? undefined : { company_id: company }),
  companies: () => api.get('/api/admin/companies'),
  grants: () => api.get('/api/orderupload/grants'),
})

export type ManageApi = typeof manageApi
