import { api } from '../../../base/requests/api'

/** Lists that several management screens use. */
export const manageApi = Object.freeze({
  /** With an empty company, everybody whom the user may see. */
  people: (company: string) =>
    api.get('/api/admin/persons', company === '' ? undefined : { company_id: company }),
  companies: () => api.get('/api/admin/companies'),
  grants: () => api.get('/api/orderupload/grants'),
})

export type ManageApi = typeof manageApi
