/** Whether the person may upload orders in the client. Otherwise they use the order site. */
import { bool, str } from '../../core/tools/readers'
import { shape } from '../../core/tools/shapes'
import { createLoad } from '../base/model_kit/load'
import { failed, loaded, readResponse } from '../base/model_kit/load_result'
import { api } from '../base/requests/api'
import { registerReset } from '../base/resets'
import { store } from '../base/store'
import { loadVisibility } from './visibility'

const statusOf = shape({ allowed: bool }, { reason: str })
export type OrderStatus = NonNullable<ReturnType<typeof statusOf>>

const NOT_ALLOWED: OrderStatus = Object.freeze({ allowed: false, reason: null })

/** Whether this client can encrypt order files for the upload. */
export const canSealOrders = () => store.info?.orderUpload.problem === null

export const orderStatus = createLoad({
  scope: () => ({
    canSeal: canSealOrders(),
    hasMenu: store.visibility?.menus.includes('order_upload') ?? null,
  }),
  async ask({ canSeal, hasMenu }) {
    if (!canSeal || hasMenu === false) return loaded(NOT_ALLOWED)
    if (hasMenu === null) {
      // Once the menus have loaded, `scope` changes, which starts the next load.
      await loadVisibility()
      return failed('', 503)
    }
    return readResponse(await api.get('/api/orderupload/status'), statusOf)
  },
})
registerReset(orderStatus.reset)

export const orderAllowed = () => canSealOrders() && orderStatus.state.data?.allowed === true
