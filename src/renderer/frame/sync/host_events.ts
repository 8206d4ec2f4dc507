import { shallowRef, watch } from 'vue'
import { isAiDeepLinkParams } from '../../../core/links'
import { count, isObj, num } from '../../../core/tools/readers'
import { EVENTS } from '../../../shared/channels'
import type { PageKey } from '../../../shared/records'
import { answerQuit } from '../../base/leave_guards'
import { registerReset } from '../../base/resets'
import { isLoginExpired } from '../../base/same_person'
import { noteShown, whenShown } from '../../base/shown'
import { DEFAULT_PAGE, isPageKey, setPage, store } from '../../base/store'
import type { PageChoice } from '../../base/store'
import { answerVoiceQueue } from '../../base/voice/voice_player'
import { isConfirmOpen } from '../../kit/dialogs/confirm'
import { isFormOpen, hasUnsavedForms, leaveForms } from '../../kit/dialogs/open_forms'
import { drawingLaunch } from '../../routes/external_sites/drawing_launch'
import { retryTdMenus } from '../../routes/menus'
import { onInboxPolled, applyAuthState } from './host_state'

/** A navigation that waits until no form is open and the login is valid. */
const waitingNavigation = shallowRef<(() => void) | null>(null)
registerReset(() => (waitingNavigation.value = null))

/** Opens a page for the tray, a reminder or a link. Asks first if a form with input is open. */
async function navigateTo(page: PageKey, choice?: PageChoice) {
  if (!hasUnsavedForms() && !isLoginExpired()) return setPage(page, choice)
  // The tray also sends the default page just to show the window, so the form stays open.
  if (page === DEFAULT_PAGE) return
  waitingNavigation.value = () => setPage(page, choice)
  // An open confirm dialog may already be asking whether to discard the form.
  if (!isLoginExpired() && !isConfirmOpen()) await leaveForms()
}

function openPage(payload: unknown) {
  if (!isObj(payload) || !isPageKey(payload.page)) return
  void navigateTo(payload.page, {
    focusId: num(payload.focusId),
    conversationId: num(payload.conversationId),
    aiLink: isAiDeepLinkParams(payload.aiLink) ? payload.aiLink : null,
  })
}

const reloadInbox = () => (store.inboxReload += 1)

function noteUnread(payload: unknown) {
  const unread = count(payload)
  if (unread !== store.unread) whenShown(reloadInbox)
  store.unread = unread
  onInboxPolled()
  if (store.auth.loggedIn) retryTdMenus()
}

/** Subscribes to the events of the main process, then loads its current state. */
export async function listenToHost() {
  mv.on(EVENTS.authChanged, applyAuthState)
  mv.on(EVENTS.navigate, openPage)
  mv.on(EVENTS.openFeedback, () => void navigateTo('suggest'))
  mv.on(EVENTS.pixoraOpen, () => void drawingLaunch.start())
  mv.on(EVENTS.pixoraProgress, drawingLaunch.noteProgress)
  mv.on(EVENTS.unread, noteUnread)
  mv.on(EVENTS.shown, noteShown)
  mv.on(EVENTS.quitAsk, () => void answerQuit())
  watch(
    () => waitingNavigation.value !== null && !isFormOpen() && !isLoginExpired(),
    (isFree) => {
      if (!isFree) return
      waitingNavigation.value?.()
      waitingNavigation.value = null
    },
  )
  answerVoiceQueue()

  const before = store.auth
  const [info, state] = await Promise.all([mv.appInfo(), mv.authState()])
  store.info = info
  // An event that arrived in the meantime is newer than this response.
  if (store.auth === before) applyAuthState(state)
}
