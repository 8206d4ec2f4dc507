import { isAiDeepLinkParams } from '../../../core/links'
import { count, isObj, num } from '../../../core/tools/readers'
import { EVENTS } from '../../../shared/channels'
import { v4 } from '../../areas/figures/shared/dashboard'
import { loadV4 } from '../../areas/figures/shared/dashboard_load'
import { isPageKey, setPage, store } from '../../base/store'
import { answerVoiceQueue } from '../../base/voice/voice_player'
import { retryTdMenus } from '../../routes/menus'
import { noteLook, takeAuth } from './news'

function openPage(payload: unknown) {
  if (!isObj(payload) || !isPageKey(payload.page)) return
  setPage(payload.page, {
    focusId: num(payload.focusId),
    conversationId: num(payload.conversationId),
    aiLink: isAiDeepLinkParams(payload.aiLink) ? payload.aiLink : null,
  })
}

function noteUnread(payload: unknown) {
  const unread = count(payload)
  if (unread !== store.unread) store.inboxReload += 1
  store.unread = unread
  noteLook()
  if (!store.auth.loggedIn) return
  retryTdMenus()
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
