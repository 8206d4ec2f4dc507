/** What every window with screens hears of the main process. */
import { isObj } from '../../../core/tools/readers'
import { systemTimers } from '../../../core/tools/timers'
import { notificationIdentity } from '../../../core/view_as'
import type { AuthState } from '../../../shared/records'
import { api } from '../../base/requests/api'
import { registerReset } from '../../base/resets'
import { isLoginExpired } from '../../base/same_person'
import { whenShown } from '../../base/shown'
import { store } from '../../base/store'
import { loadVisibility } from '../../routes/visibility'
import { createDataRevision } from './data_revision'

const refresh = () => (store.pollTick += 1)

const dataRevision = createDataRevision({
  async read() {
    const { ok, data } = await api.get('/api/plan/todo/data-rev')
    return ok && isObj(data) && typeof data.rev === 'string' ? data.rev : null
  },
  refresh: () => whenShown(refresh),
  now: () => performance.now(),
  random: Math.random,
  timers: systemTimers,
})
registerReset(dataRevision.reset)

const NOBODY: AuthState = Object.freeze({ loggedIn: false, me: null, loginBusy: false })

/**
 * Whoever has to log in again finds everything as they left it: they count as the same person until
 * it is known that somebody else has come in, or that they have logged out. Nobody is in before it is
 * known who it is. Screens load again for another person record, so one that says the same is kept.
 */
export function applyAuthState(state: AuthState) {
  const { me } = store.auth
  if (state.me === null && (state.expired || state.arriving)) {
    store.auth = { ...state, loggedIn: false, me: state.expired ? me : null }
    return
  }
  if (isLoginExpired() && notificationIdentity(state.me) !== notificationIdentity(me))
    store.auth = NOBODY
  const isKept = JSON.stringify(state.me) === JSON.stringify(me)
  store.auth = isKept ? { ...state, me } : state
}

/** Each look into the inbox is told, which makes it the clock of all refreshes. */
export function onInboxPolled() {
  store.inboxPolls += 1
  if (!store.auth.loggedIn) return
  if (store.visibility === null) void loadVisibility()
  void dataRevision.poll()
}
