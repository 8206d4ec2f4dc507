import { api } from '../../../base/requests/api'

const PATH = '/api/admin/shop-owners'

/** Who looks after one shop from now on. */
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
  /** Gives the shop's free rows to its first owner as well. */
  saveAndDispatch: (company: string, update: ShopOwnersUpdate) =>
    api.put(`${PATH}/with-dispatch`, update, { company }),
})
export type ShopOwnersApi = typeof shopOwnersApi
