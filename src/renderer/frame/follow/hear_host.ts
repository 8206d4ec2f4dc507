import { isAiDeepLinkParams } from '../../../core/links'
import { count, isObj, num } from '../../../core/tools/readers'
import { systemTimers } from '../../../core/tools/timers'
import { EVENTS } from '../../../shared/channels'
import type { AuthState } from '../../../shared/records'
import { v4 } from '../../areas/figures/shared/dashboard'
import { loadV4 } from '../../areas/figures/shared/dashboard_load'
import { api } from '../../base/requests/api'
import { registerReset } from '../../base/resets'
import { isPageKey, setPage, store } from '../../base/store'
import { answerVoiceQueue } from '../../base/voice/voice_player'
import { retryTdMenus } from '../../routes/menus'
import { loadVisibility } from '../../routes/visibility'
import { createDataRevision } from './data_revision'

const dataRevision = createDataRevision({
  async read() {
    const { ok, data } = await api.get('/api/plan/todo/data-rev')
    return ok && isObj(data) && typeof data.rev === 'string' ? data.rev : null
  },
  refresh: () => (store.pollTick += 1),
  now: () => performance.now(),
  random: Math.random,
  timers: systemTimers,
})
registerReset(dataRevision.reset)

/** Screens load again for another person record, so one that says the same is kept. */
function takeAuth(state: AuthState) {
  const { me } = store.auth
  const isKept = JSON.stringify(state.me) === JSON.stringify(me)
  store.auth = isKept ? { ...state, me } : state
}

function openPage(payload: unknown) {
  if (!isObj(payload) || !isPageKey(payload.page)) return
  setPage(payload.page, {
    focusId: num(payload.focusId),
    conversationId: num(payload.conversationId),
    aiLink: isAiDeepLinkParams(payload.aiLink) ? payload.aiLink : null,
  })
}

/** Arrives after every look into the inbox, which makes it the clock of all refreshes. */
function noteUnread(payload: unknown) {
  const unread = count(payload)
  store.inboxLooks += 1
  if (unread !== store.unread) store.inboxReload += 1
  store.unread = unread
  if (!store.auth.loggedIn) return
  if (store.visibility === null) void loadVisibility()
  retryTdMenus()
  void dataRevision.poll()
  // The service answers again.
  if (v4.stale === 'offline') void loadV4()
}

/** Hears the main process for as long as the window lives, then asks it for the state of things. */
export async function hearHost() {
  mv.on(EVENTS.authChanged, takeAuth)
  mv.on(EVENTS.navigate, openPage)
  mv.on(EVENTS.openFeedback, () => setPage('suggest'))
  mv.on(EVENTS.unread, noteUnread)
  answerVoiceQueue()

  const before = store.auth
  const [info, state] = await Promise.all([mv.appInfo(), mv.authState()])
  store.info = info
  // An event that came meanwhile is newer.
  if (store.auth === before) store.auth = state
}
