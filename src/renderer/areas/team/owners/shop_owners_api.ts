import { api } from '../../../base/requests/api'

const PATH = '/api/admin/shop-owners'

/** The new owners of one shop. */
export interface ShopOwnersUpdate {
  readonly items: readonly [
    {
      readonly shop_code: string
      readonly person_nos: readonly string[]
      readonly primary: string | null
    },
  ]
}

export const shopOwnersApi = Object.freeze({
  companies: () => api.get('/api/admin/companies'),
  view: (company: string) => api.get(PATH, { company }),
  save: (company: string, update: ShopOwnersUpdate) => api.put(PATH, update, { company }),
  /** Saves the owners and assigns the shop's unassigned tasks to the main owner. */
  saveAndDispatch: (company: string, update: ShopOwnersUpdate) =>
    api.put(`${PATH}/with-dispatch`, update, { company }),
})
export type ShopOwnersApi = typeof shopOwnersApi
