import { shallowReactive } from 'vue'
import { isObj } from '../../../core/tools/readers'
import { createTurn } from '../../../core/tools/turn'
import { api } from '../../base/requests/api'
import { registerReset } from '../../base/resets'

/**
 * `loginExpired`: the single sign-on has expired, as it does every 30 days. The service then can't
 * load business figures, and other sites ask for a login.
 */
export const tdMetrics = shallowReactive({ loginExpired: false })

const turn = createTurn()

registerReset(() => {
  turn.next()
  tdMetrics.loginExpired = false
})

const loginExpiredOfDashboard = (response: unknown): boolean =>
  isObj(response) &&
  isObj(response.blocks) &&
  Object.values(response.blocks).some((block) => isObj(block) && block.reason === 'login_expired')

/** Updates `tdMetrics`, unless the request fails. Returns the HTTP status. */
export async function probeTdLogin() {
  const mine = turn.next()
  const response = await api.get('/api/home/v4/dashboard', { period: '7d', block: 'kpi_range' })
  if (turn.isCurrent(mine) && response.ok) {
    tdMetrics.loginExpired = loginExpiredOfDashboard(response.data)
  }
  return response.status
}
