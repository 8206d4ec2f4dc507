/*
 * Connects the login state, the preferences and the windows to the notifier, the popup and its
 * buttons. The notifier and the button actions share one popup object, so a click works on the
 * same reminders that the polls have added. Login events come in through `follow`, and stopping
 * the notifier also resets the actions. The view of the popup is built anew on each request, from
 * its model and the current name, lock state, brand and unread count.
 */
import { brandTitle } from '../../core/brand'
import { focusAllows } from '../../core/focus'
import { systemTimers } from '../../core/tools/timers'
import { notificationIdentity } from '../../core/view_as'
import { EVENTS } from '../../shared/channels'
import type { AuthState, Me } from '../../shared/records'
import type { AppConfig } from '../config/config'
import type { Session } from '../login/session'
import type { Preferences } from '../preferences/electron_preferences'
import type { Windows } from '../windows/windows'
import { createNotifier } from './notifier'
import type { Notifier } from './notifier'
import type { ReminderVoice } from './notify_flow'
import { createPopupActions } from './popup_actions'
import { popupView } from './popup_model'
import type { PopupModel } from './popup_model'
import { createReminderPopup } from './reminder_popup'

/**
 * Returns a listener for the login state. It starts, stops or resets the notifier, and calls
 * `changeView` when the person starts or stops viewing the client as somebody else.
 */
export function createFollower(notifier: Pick<Notifier, 'start' | 'stop' | 'changeView'>) {
  // The last known person since the login. Logout clears it, so the next login isn't compared with
  // an earlier person.
  let last: Me | null = null
  return ({ loggedIn, me }: AuthState) => {
    if (!loggedIn) {
      last = null
      notifier.stop()
      return
    }
    // Somebody can be logged in while `me` is still null. `last` is kept then, so a short gap
    // doesn't look like a change of view.
    if (me !== null) {
      // A different person needs a full stop before the start below, while the same person in
      // another view needs only `changeView`. For the first person `last ?? me` compares `me` with
      // itself, so nothing is called.
      if (last !== null && last.person_no !== me.person_no) notifier.stop()
      else if (notificationIdentity(last ?? me) !== notificationIdentity(me)) notifier.changeView()
      last = me
    }
    // Runs on every event while logged in, so `start` must tolerate being called when the notifier
    // is already running.
    notifier.start()
  }
}

export interface RemindersDeps {
  readonly config: Pick<AppConfig, 'poll_interval_seconds'>
  readonly session: Pick<Session, 'state' | 'knowsMe' | 'ensureMe'> & {
    readonly api: Pick<Session['api'], 'request'>
  }
  readonly preferences: {
    readonly popupVoice: Pick<Preferences['popupVoice'], 'locked' | 'name'> & {
      readonly queue: ReminderVoice
    }
    readonly quiet: Pick<Preferences['quiet'], 'prefs'>
    readonly local: Pick<Preferences['local'], 'prefs'>
  }
  readonly windows: Pick<
    Windows,
    'showPopup' | 'refreshPopup' | 'closePopup' | 'onPopupClosed' | 'sendToChatWindows'
  >
  readonly setTrayUnread: (count: number) => void
  /** Opens the inbox and, unless the id is null, the message with this id. */
  readonly openInbox: (focusId: number | null) => void
  readonly warn: (text: string) => void
}

/** Announces new messages of the signed-in person in the popup and by voice. */
export function setUpReminders({ session, windows, openInbox, warn, ...deps }: RemindersDeps) {
  const { popupVoice, quiet, local } = deps.preferences
  const commonDeps = {
    timers: systemTimers,
    now: Date.now,
    // Both checks are needed: without a known person `viewing_as` is undefined, which would pass
    // the second one.
    isOwnInbox: () => session.knowsMe() && session.state().me?.viewing_as !== true,
  }
  const popup = createReminderPopup({
    window: {
      show: windows.showPopup,
      refresh: windows.refreshPopup,
      close: windows.closePopup,
    },
    stopSounds: popupVoice.queue.dismiss,
    warn,
  })
  // Without this, the reminders of a closed window would stay in the model and return with the
  // next popup.
  windows.onPopupClosed(popup.dismiss)
  const notifier = createNotifier({
    ...commonDeps,
    config: deps.config,
    session,
    voice: popupVoice.queue,
    focus: quiet.prefs,
    local: local.prefs,
    popup,
    onUnreadCount(count) {
      deps.setTrayUnread(count)
      windows.sendToChatWindows(EVENTS.unread, count)
    },
    warn,
  })
  const actions = createPopupActions({
    ...commonDeps,
    request: session.api.request,
    popup,
    isScreenLocked: popupVoice.locked,
    isReadOnly: () => session.state().me?.read_only === true,
    allowShow: (urgent) => focusAllows(quiet.prefs(), Date.now(), urgent),
    openMain: openInbox,
    pollNow: notifier.pollNow,
  })
  // Hooked up afterwards, because the actions need `pollNow` and so can't exist before the
  // notifier.
  notifier.onStop(actions.reset)

  const viewOf = (model: PopupModel | null) =>
    popupView(model, {
      name: popupVoice.name(),
      locked: popupVoice.locked(),
      brand: brandTitle(session.state().me),
      unreadCount: notifier.unreadCount(),
    })

  return Object.freeze({
    follow: createFollower(notifier),
    pollNow: notifier.pollNow,
    speakUnreadSummary: notifier.speakUnreadSummary,
    popupState: () => viewOf(popup.model()),
    popupAct: actions.act,
    /** The polled reminders only, without those that came back after a snooze. */
    popupGet: () => viewOf(popup.polled()),
    popupClose: popup.dismiss,
    popupView(id: number | null) {
      popup.dismiss()
      openInbox(id)
    },
  })
}

export type Reminders = ReturnType<typeof setUpReminders>
