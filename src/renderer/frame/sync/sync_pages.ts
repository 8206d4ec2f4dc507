import { computed, onScopeDispose, ref, watch } from 'vue'
import { dashboardRoleOf, homeState, v4, v4Home } from '../../areas/dashboard_data/shared/dashboard'
import { pageView, track } from '../../base/requests/usage'
import { isLoginExpired } from '../../base/same_person'
import { DEFAULT_PAGE, setPage, store } from '../../base/store'
import { readTdAddress } from '../../routes/addresses'
import { syncLegacyHash, syncLegacyPage } from '../../routes/legacy_pages'
import { tdMenus } from '../../routes/menus'
import { syncTdFromHash } from '../../routes/routing'

/** How long a person who has just come in waits for their menus and home page at most. */
const LANDING_MS = 3000

/** Whether the window was opened with the address of a screen; then its first person stays there. */
const openedOnScreen = ref(false)

/** Whether the page is only the one that the client opens by itself. */
const isDefaultPage = () => !store.pageChosen && store.page === DEFAULT_PAGE
const mayGoHome = () => !openedOnScreen.value && isDefaultPage()

const justIn = ref(false)
/** True while the menus of a person who has just come in are under way. */
export const arriving = computed(
  () => justIn.value && (store.visibility === null || !tdMenus.loaded),
)

const mayHaveHome = () =>
  !v4Home.homeKnown && v4.stale === null && dashboardRoleOf(store.auth.me) !== null
/** True while it isn't known whether a person who has just come in has a home page to land on. */
export const waitsForHome = computed(() => justIn.value && mayGoHome() && mayHaveHome())
/** True while the first screen isn't settled: better none than one that goes at once. */
export const landing = computed(() => arriving.value || waitsForHome.value)

/** Nobody is in: whoever comes next begins on the client's own choice, whatever the address names. */
export function resetPage() {
  openedOnScreen.value = false
  setPage(homeState.available ? 'home' : DEFAULT_PAGE, { auto: true })
}

/** Who has begun to work stays on the page, however late it is known that they have a home page. */
function stay() {
  if (store.auth.loggedIn && !landing.value) store.pageChosen = true
}

/** The window tells of a new address a moment later; the screen follows at once. */
function showPage() {
  syncLegacyPage()
  syncTdFromHash()
}

/** Keeps the window's address and the chosen page together. */
export function syncPages() {
  syncLegacyHash()
  openedOnScreen.value = readTdAddress(location.hash) !== null
  if (!openedOnScreen.value) syncLegacyPage()
  watch(() => store.navigationVersion, showPage, { flush: 'sync' })
  window.addEventListener('hashchange', syncLegacyHash)
  for (const act of ['keydown', 'pointerdown']) window.addEventListener(act, stay, true)
  onScopeDispose(() => {
    window.removeEventListener('hashchange', syncLegacyHash)
    for (const act of ['keydown', 'pointerdown']) window.removeEventListener(act, stay, true)
  })

  watch(
    () => store.auth.loggedIn || isLoginExpired(),
    (isIn) => {
      justIn.value = isIn
      if (isIn) {
        // Before that the tray was asked for the window, not for its page.
        store.pageChosen = false
      } else {
        resetPage()
      }
    },
    { flush: 'sync' },
  )

  /** In the tray nobody waits, and nothing comes in either. */
  watch(
    () => justIn.value && store.shown,
    (waits, _before, onOver) => {
      if (!waits) return
      const timer = setTimeout(() => (justIn.value = false), LANDING_MS)
      onOver(() => clearTimeout(timer))
    },
    { flush: 'sync' },
  )

  /** Who has a home page lands there, unless they went somewhere already. */
  watch(
    () => v4Home.homeOn,
    (homeOn) => {
      if (homeOn && mayGoHome()) setPage('home', { auto: true })
    },
  )

  /** Not the default page while it may still give way to the home page. */
  const seenPage = () =>
    store.auth.loggedIn && (v4Home.homeKnown || !isDefaultPage()) ? store.page : null
  watch(seenPage, (page) => {
    if (page !== null) track(pageView(page))
  })
}
