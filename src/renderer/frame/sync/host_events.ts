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
import { isFormOpen, isWriting, leaveForms } from '../../kit/dialogs/open_forms'
import { drawingLaunch } from '../../routes/external_sites/drawing_launch'
import { retryTdMenus } from '../../routes/menus'
import { onInboxPolled, applyAuthState } from './host_state'

/** Where somebody is led once the form that they are writing is closed. */
const due = shallowRef<(() => void) | null>(null)
registerReset(() => (due.value = null))

/** Where the tray, a reminder or a link leads. Nobody loses a half-written form by it. */
async function leadTo(page: PageKey, choice?: PageChoice) {
  if (!isWriting() && !isLoginExpired()) return setPage(page, choice)
  // The tray opens the window with the default page; whoever is writing there goes on.
  if (page === DEFAULT_PAGE) return
  due.value = () => setPage(page, choice)
  if (!isLoginExpired()) await leaveForms()
}

function openPage(payload: unknown) {
  if (!isObj(payload) || !isPageKey(payload.page)) return
  void leadTo(payload.page, {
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

/** Hears the main process for as long as the window lives, then asks it for the state of things. */
export async function listenToHost() {
  mv.on(EVENTS.authChanged, applyAuthState)
  mv.on(EVENTS.navigate, openPage)
  mv.on(EVENTS.openFeedback, () => void leadTo('suggest'))
  mv.on(EVENTS.pixoraOpen, () => void drawingLaunch.start())
  mv.on(EVENTS.pixoraProgress, drawingLaunch.noteProgress)
  mv.on(EVENTS.unread, noteUnread)
  mv.on(EVENTS.shown, noteShown)
  mv.on(EVENTS.quitAsk, () => void answerQuit())
  watch(
    () => due.value !== null && !isFormOpen() && !isLoginExpired(),
    (isFree) => {
      if (!isFree) return
      due.value?.()
      due.value = null
    },
  )
  answerVoiceQueue()

  const before = store.auth
  const [info, state] = await Promise.all([mv.appInfo(), mv.authState()])
  store.info = info
  // An event that came meanwhile is newer.
  if (store.auth === before) applyAuthState(state)
}
