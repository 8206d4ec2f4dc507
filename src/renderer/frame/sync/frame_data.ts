import { watch } from 'vue'
import { v4 } from '../../areas/dashboard_data/shared/dashboard'
import { loadV4 } from '../../areas/dashboard_data/shared/dashboard_load'
import { isOutage } from '../../areas/dashboard_data/shared/dashboard_response'
import { homeToday } from '../../areas/dashboard_data/shared/home_data'
import { loadTdSummary } from '../../areas/team/shared/supervision_counts'
import { registerReset } from '../../base/resets'
import { tdRoleOf } from '../../base/roles'
import { isLoginExpired } from '../../base/same_person'
import { whenShown } from '../../base/shown'
import { store } from '../../base/store'
import { probeTdLogin } from './login_probe'

/** HTTP statuses of the last requests for the task counts and the login check. */
let lastStatuses: readonly number[] = []
registerReset(() => void (lastStatuses = []))

/**
 * Loads the data for side menu, top bar and notices, and whether there is a home page to open.
 * Administrators have no such data.
 */
export async function refreshFrame() {
  const { me } = store.auth
  const role = tdRoleOf(me)
  if (role === null || role === 'admin') return
  const [summary, probe] = await Promise.all([
    loadTdSummary(),
    probeTdLogin(),
    homeToday.load(),
    loadV4(),
  ])
  if (store.auth.me === me) lastStatuses = [summary, probe]
}

const isOutOfReach = () => v4.stale === 'offline' || v4.stale === 'down'

/** Reloads if an earlier request failed because the service was unavailable. */
function retryFrame() {
  if (isOutOfReach() || [...lastStatuses, homeToday.state.status].some(isOutage))
    void refreshFrame()
}

/** Keeps the data of `refreshFrame` up to date, until the calling component is unmounted. */
export function syncFrameData() {
  watch(() => store.pollTick, refreshFrame)
  /** Reloads after a new login, as all requests fail while the login is expired. */
  watch(isLoginExpired, (away) => {
    if (!away) whenShown(refreshFrame)
  })
  /** When the service is reachable again, screens reload. */
  watch(isOutOfReach, (isOut) => {
    if (!isOut) store.pollTick += 1
  })
  watch(
    () => store.inboxPolls,
    () => {
      if (store.auth.loggedIn) whenShown(retryFrame)
    },
  )
}
