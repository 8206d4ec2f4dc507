/** Events of the main process that both the main window and the assistant window handle. */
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
 * Stores the login state. An expired login keeps the person's record, so that they can log in again
 * and continue where they were. If somebody else logs in instead, the stores are reset first.
 *
 * Keeps the record object if its content is unchanged, as a new object makes screens reload.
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

/** Called after each inbox poll, about once a minute, to check for newer data. */
export function onInboxPolled() {
  store.inboxPolls += 1
  if (!store.auth.loggedIn) return
  if (store.visibility === null) void loadVisibility()
  void dataRevision.poll()
}
