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

/** How the service answered what no store remembers. */
let answered: readonly number[] = []
registerReset(() => void (answered = []))

/** Loads what the frame around the screens shows, which for administrators is nothing. */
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
  if (store.auth.me === me) answered = [summary, probe]
}

const isOutOfReach = () => v4.stale === 'offline' || v4.stale === 'down'

/** Asks again when the service was away for something, now that it answers others. */
function retryFrame() {
  if (isOutOfReach() || [...answered, homeToday.state.status].some(isOutage)) void refreshFrame()
}

/** Keeps what the frame shows up to date, for as long as there is one. */
export function syncFrameData() {
  watch(() => store.pollTick, refreshFrame)
  /** Whoever has logged in again still reads what was answered without a login. */
  watch(isLoginExpired, (away) => {
    if (!away) whenShown(refreshFrame)
  })
  /** What could not be loaded meanwhile is loaded now. */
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
