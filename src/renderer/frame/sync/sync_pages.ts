import { computed, onScopeDispose, ref, watch } from 'vue'
import { dashboardRoleOf, homeState, v4, v4Home } from '../../areas/dashboard_data/shared/dashboard'
import { pageView, track } from '../../base/requests/usage'
import { isLoginExpired } from '../../base/same_person'
import { DEFAULT_PAGE, setPage, store } from '../../base/store'
import { readTdAddress } from '../../routes/addresses'
import { syncLegacyHash, syncLegacyPage } from '../../routes/legacy_pages'
import { tdMenus } from '../../routes/menus'
import { syncTdFromHash } from '../../routes/routing'

/** Longest wait for the menus and the home page after a login. */
const LANDING_MS = 3000

/**
 * Whether the window was opened with the address of a screen. That screen then stays open after the
 * first login.
 */
const openedOnScreen = ref(false)

/** Whether the page is the client's default, not one that the person has chosen. */
const isDefaultPage = () => !store.pageChosen && store.page === DEFAULT_PAGE
const mayGoHome = () => !openedOnScreen.value && isDefaultPage()

const justLoggedIn = ref(false)
/** True while the menus load after a login. */
export const arriving = computed(
  () => justLoggedIn.value && (store.visibility === null || !tdMenus.loaded),
)

const mayHaveHome = () =>
  !v4Home.homeKnown && v4.stale === null && dashboardRoleOf(store.auth.me) !== null
/** True after a login until it is known whether there is a home page to open. */
export const waitsForHome = computed(() => justLoggedIn.value && mayGoHome() && mayHaveHome())
/**
 * True after a login until it is certain which screen opens. A skeleton is shown until then, as any
 * screen could be replaced at once.
 */
export const landing = computed(() => arriving.value || waitsForHome.value)

/**
 * Opens the first page for the next person: the home page, or the default page if the service isn't
 * known to have a home page.
 */
export function resetPage() {
  openedOnScreen.value = false
  setPage(homeState.available ? 'home' : DEFAULT_PAGE, { auto: true })
}

/** Runs on each key press and click: the home page must not replace a page that is in use. */
function keepPage() {
  if (store.auth.loggedIn && !landing.value) store.pageChosen = true
}

/** Updates address and screen immediately. The `hashchange` event fires only later. */
function showPage() {
  syncLegacyPage()
  syncTdFromHash()
}

/** Keeps the window's address and `store.page` in sync. */
export function syncPages() {
  syncLegacyHash()
  openedOnScreen.value = readTdAddress(location.hash) !== null
  if (!openedOnScreen.value) syncLegacyPage()
  watch(() => store.navigationVersion, showPage, { flush: 'sync' })
  window.addEventListener('hashchange', syncLegacyHash)
  for (const act of ['keydown', 'pointerdown']) window.addEventListener(act, keepPage, true)
  onScopeDispose(() => {
    window.removeEventListener('hashchange', syncLegacyHash)
    for (const act of ['keydown', 'pointerdown']) window.removeEventListener(act, keepPage, true)
  })

  watch(
    () => store.auth.loggedIn || isLoginExpired(),
    (isIn) => {
      justLoggedIn.value = isIn
      if (isIn) {
        // A page that the tray opened before the login isn't the person's choice.
        store.pageChosen = false
      } else {
        resetPage()
      }
    },
    { flush: 'sync' },
  )

  /** The limit starts when the window is shown: a hidden window doesn't look for a home page. */
  watch(
    () => justLoggedIn.value && store.shown,
    (waits, _before, onOver) => {
      if (!waits) return
      const timer = setTimeout(() => (justLoggedIn.value = false), LANDING_MS)
      onOver(() => clearTimeout(timer))
    },
    { flush: 'sync' },
  )

  /** Opens the home page once it is known to exist, unless the current page has to stay open. */
  watch(
    () => v4Home.homeOn,
    (homeOn) => {
      if (homeOn && mayGoHome()) setPage('home', { auto: true })
    },
  )

  /**
   * The page to report as viewed. Null while nobody is logged in, and for the default page while
   * the home page may replace it.
   */
  const viewedPage = () =>
    store.auth.loggedIn && (v4Home.homeKnown || !isDefaultPage()) ? store.page : null
  watch(viewedPage, (page) => {
    if (page !== null) track(pageView(page))
  })
}
