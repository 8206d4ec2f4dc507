import { computed, watch } from 'vue'
import { brandTitle } from '../../../core/brand'
import { appOpen, resetUsage, track } from '../../base/requests/usage'
import { resetStores } from '../../base/resets'
import { isLoginExpired, signedIn } from '../../base/same_person'
import { store } from '../../base/store'
import { loadTdMenus } from '../../routes/menus'
import { loadVisibility } from '../../routes/visibility'

/**
 * Identifies the signed-in person and whom they view the client as. When it changes, the screens
 * are created again.
 */
export const identity = computed(signedIn)

/**
 * CSS class that hides screens, dialogs and popups while the login is expired, without closing
 * them.
 */
const AWAY_CLASS = 'away'

/**
 * When `identity` changes, resets the stores of the previous person and loads the menus of the
 * next. Also hides the screens while the login is expired.
 */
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

/**
 * How often a visible window retries to load a missing account. The regular poll, once a minute,
 * would be too slow.
 */
const ACCOUNT_RETRY_MS = 10_000
const lacksAccount = () =>
  store.shown && (store.auth.arriving === true || (store.auth.loggedIn && store.auth.me === null))

/**
 * Runs `syncIdentity` for the main window. Also tracks usage, retries to load a missing account and
 * sets the window's title.
 */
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
