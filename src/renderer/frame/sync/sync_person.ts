import { computed, watch } from 'vue'
import { brandTitle } from '../../../core/brand'
import { appOpen, resetUsage, track } from '../../base/requests/usage'
import { resetStores } from '../../base/resets'
import { isLoginExpired, signedIn } from '../../base/same_person'
import { store } from '../../base/store'
import { loadTdMenus } from '../../routes/menus'
import { loadVisibility } from '../../routes/visibility'

/** Who uses the window, and as whom. Everything on the screen belongs to one identity. */
export const identity = computed(signedIn)

/** The screens of whoever has to log in again wait unseen, with all that hangs in the body. */
const AWAY_CLASS = 'away'

/** Empties what the page keeps for one identity before the next one takes over. */
export function syncIdentity() {
  watch(
    identity,
    (now, before) => {
      if (before !== null) resetStores()
      if (now === null) return
      void loadVisibility()
      void loadTdMenus()
    },
    { immediate: true, flush: 'sync' },
  )
  watch(isLoginExpired, (away) => document.documentElement.classList.toggle(AWAY_CLASS, away))
}

/** Whoever looks at the window waits for their account; the minute between two polls is long for them. */
const ACCOUNT_RETRY_MS = 10_000
const lacksAccount = () =>
  store.shown && (store.auth.arriving === true || (store.auth.loggedIn && store.auth.me === null))

/** The same for the main window, which also counts that people use the client, and bears their name. */
export function syncPerson() {
  syncIdentity()
  watch(
    () => store.auth.loggedIn,
    (loggedIn) => {
      if (loggedIn) track(appOpen())
      else resetUsage()
    },
    { immediate: true },
  )
  watch(
    lacksAccount,
    (lacks, _, onOver) => {
      if (!lacks) return
      const timer = setInterval(() => void mv.pollNow(), ACCOUNT_RETRY_MS)
      onOver(() => clearInterval(timer))
    },
    { immediate: true },
  )
  watch(
    () => brandTitle(store.auth.loggedIn ? store.auth.me : null),
    (title) => (document.title = title),
    { immediate: true },
  )
}
