// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import type { EffectScope } from 'vue'
import type { ApiRequest, Me } from '../../../shared/records'
import { homeState, v4Home } from '../../areas/dashboard_data/shared/dashboard'
import { flushUsage, resetUsage } from '../../base/requests/usage'
import { resetStores } from '../../base/resets'
import { setPage, store } from '../../base/store'
import { tdMenus } from '../../routes/menus'
import { syncTdFromHash } from '../../routes/routing'
import { redirect } from '../current_screen'
import { resetPage, syncPages } from './sync_pages'

const BOSS: Me = { person_no: 'A1', roles: [{ role: 'branch_boss' }] }

/**
 * The login watchers in `syncPages` run synchronously, but those on `homeOn` and the viewed page
 * wait for the next tick, hence the `await`.
 */
async function signIn(me: Me | null) {
  store.auth = { loggedIn: me !== null, me, loginBusy: false }
  await nextTick()
}

async function loadHome(homeOn: boolean) {
  // Both flags change in the same tick, so `home` has already replaced the default page when the
  // viewed page is evaluated again.
  Object.assign(v4Home, { homeOn, homeKnown: true })
  await nextTick()
}

let sent: unknown[] = []
let scope: EffectScope

async function open(hash: string, isIn = true) {
  // Has to come before `syncPages`, which reads the address once at its start to set
  // `openedOnScreen`.
  location.hash = hash
  scope = effectScope()
  scope.run(syncPages)
  if (isIn) await signIn(BOSS)
}

beforeEach(() => {
  sent = []
  vi.stubGlobal('mv', {
    api({ body }: ApiRequest) {
      sent.push(...(body as { events: unknown[] }).events)
      return Promise.resolve({ ok: true })
    },
  })
})
afterEach(async () => {
  // Stopped first, so that the logout and the page change below no longer trigger the watchers of
  // `syncPages`.
  scope.stop()
  resetUsage()
  resetStores()
  await signIn(null)
  setPage('plan', { auto: true })
  vi.unstubAllGlobals()
})

test("the home page opens after the login, and the default page that it replaces isn't reported as viewed", async () => {
  await open('')
  expect(location.hash).toBe('#/oa/plans/0')
  await loadHome(true)
  expect(location.hash).toBe('#/oa/workbench/1')

  setPage('inbox')
  await nextTick()
  flushUsage()
  expect(sent).toEqual([
    { event: 'page_view', page: 'home' },
    { event: 'page_view', page: 'inbox' },
  ])
})

// Each case blocks `mayGoHome` or its trigger differently: `homeOn` stays false, `setPage` without
// `auto` marks even the current page as chosen, or the address sets `openedOnScreen`.
test.each([
  ['if there is no home page', '', false, nextTick],
  ['if the person has chosen it', '', true, () => setPage('plan')],
  ['if the window was opened with its address', '#/oa/plans/0?task=3', true, nextTick],
])('the current page stays open %s', async (_case, hash, homeOn, act) => {
  await open(hash)
  await act()
  await loadHome(homeOn)
  expect(location.hash).toBe(hash || '#/oa/plans/0')
})

test("the home page doesn't replace a page that the person has clicked in", async () => {
  await open('')
  // `open` has started the landing limit with a real timer. Logging out clears it, and the next
  // login starts it again under fake timers.
  await signIn(null)
  vi.useFakeTimers()
  await signIn(BOSS)
  // 5000 ms exceeds `LANDING_MS` (3000), so `landing` is false and the click counts. While
  // landing, `keepPage` ignores clicks.
  vi.advanceTimersByTime(5000)
  window.dispatchEvent(new Event('pointerdown'))
  await loadHome(true)
  vi.useRealTimers()
  expect(location.hash).toBe('#/oa/plans/0')
})

test('the window keeps its address until all menus have loaded, then leaves a forbidden screen', async () => {
  await open('#/oa/manage/1')
  syncTdFromHash()
  // Null stands for a list that hasn't loaded: `menus` for `store.visibility`, `keys` for
  // `tdMenus`.
  const addressWith = (menus: string[] | null, keys: string[] | null) => {
    store.visibility = menus && { menus, canDraw: false }
    Object.assign(tdMenus, { keys, loaded: keys !== null })
    redirect()
    return location.hash
  }
  expect(addressWith(['plan'], null)).toBe('#/oa/manage/1')
  expect(addressWith(null, ['plan'])).toBe('#/oa/manage/1')
  // With both lists loaded, `oplog` keeps this screen open only if it is in `tdMenus.keys`. In
  // `store.visibility.menus` it has no such effect, as the next line shows.
  expect(addressWith(['plan'], ['oplog'])).toBe('#/oa/manage/1')
  expect(addressWith(['oplog'], ['plan'])).toBe('#/oa/workbench/1')
})

test("a page opened before the login doesn't keep the home page from opening", async () => {
  await open('#/oa/plans/0', false)
  // Clears `openedOnScreen`, which would otherwise keep the home page away. Only `pageChosen`, set
  // by the next line, is then left for the login to clear.
  resetPage()
  setPage('plan')
  await signIn(BOSS)
  await loadHome(true)
  expect(location.hash).toBe('#/oa/workbench/1')
})

test('after a logout, the next person gets the home page, not the address that the window was opened with', async () => {
  await open('#/oa/plans/0')
  await signIn(null)
  await signIn(BOSS)
  await loadHome(true)
  expect(location.hash).toBe('#/oa/workbench/1')

  // With a home page known, `resetPage` opens `home` at the logout itself instead of the default
  // page.
  homeState.available = true
  setPage('inbox')
  await signIn(null)
  expect(store).toMatchObject({ page: 'home', pageChosen: false })
  homeState.available = null
})
