import { onScopeDispose, watch } from 'vue'
import { v4Shell } from '../libs/dashboard'
import { DEFAULT_PAGE, setPage, store } from '../libs/store'
import { pageView, track } from '../libs/usage'
import { readTdAddress } from './addresses'
import { syncLegacyHash, syncLegacyPage } from './legacy_pages'

/** Whether the page is only the one that the client opens by itself. */
const isDefaultPage = () => !store.pageChosen && store.page === DEFAULT_PAGE

/** Keeps the window's address and the chosen page together. */
export function followPages() {
  syncLegacyHash()
  let openedOnScreen = readTdAddress(location.hash) !== null
  if (!openedOnScreen) syncLegacyPage()
  watch(() => store.navigationVersion, syncLegacyPage, { flush: 'sync' })
  window.addEventListener('hashchange', syncLegacyHash)
  onScopeDispose(() => window.removeEventListener('hashchange', syncLegacyHash))

  /** Who has a home page lands there, unless they went somewhere already. */
  watch(
    () => v4Shell.homeOn,
    (homeOn) => {
      if (homeOn && !openedOnScreen && isDefaultPage()) setPage('home', { auto: true })
    },
  )

  /** Not the default page while it may still give way to the home page. */
  const seenPage = () =>
    store.auth.loggedIn && (v4Shell.homeKnown || !isDefaultPage()) ? store.page : null
  watch(seenPage, (page) => {
    if (page !== null) track(pageView(page))
  })

  /** Where the window was opened is nothing to the next person. */
  watch(
    () => store.auth.loggedIn,
    (loggedIn) => {
      if (!loggedIn) openedOnScreen = false
    },
  )
}
