import { focusAllows } from '../../core/focus'
import type { FocusPrefs } from '../../core/focus'
import type { LocalBehavior } from '../../core/local_behavior'
import { localClock } from '../../core/tools/clocks'
import type { Timers } from '../../core/tools/timers'
import { createTurn } from '../../core/tools/turn'
import { createEmitter } from '../base/emitter'
import type { Request } from '../service/api_client'
import { reportPopupDelivered } from './delivery_report'
import { createInboxPoller } from './inbox_poller'
import { createNotifyFlow } from './notify_flow'
import type { ReminderVoice } from './notify_flow'
import { createQuietGate } from './quiet_gate'
import type { ReminderPopup } from './reminder_popup'
import { createFetchUnread, isRead } from './unread_inbox'

export interface NotifierSession {
  /** Loads the person's record unless the client has an up-to-date one. */
  ensureMe(): Promise<unknown>
  readonly api: { readonly request: Request }
}

export interface NotifierDeps {
  readonly config: { readonly poll_interval_seconds: number }
  readonly session: NotifierSession
  readonly voice: ReminderVoice
  readonly focus: () => FocusPrefs
  readonly local: () => LocalBehavior
  readonly timers: Timers
  readonly now: () => number
  readonly popup: ReminderPopup
  /** False while the person is unknown or views the client as somebody else. */
  readonly isOwnInbox: () => boolean
  /** Gets the total number of unread messages after each successful poll, and 0 from `stop`. */
  readonly onUnreadCount: (count: number) => void
  readonly warn: (text: string) => void
}

/** Polls the signed-in person's inbox: updates the unread count and announces new messages. */
export function createNotifier(deps: NotifierDeps) {
  const { session, voice, focus, local, timers, now, popup, isOwnInbox, warn } = deps
  const fetchUnread = createFetchUnread((request) => session.api.request(request))
  const gate = createQuietGate({ focus, local })
  const onNew = createNotifyFlow({
    voice,
    admit: (items) => gate.admit(items, now()),
    popup,
    reportDelivered: (ids) => void reportPopupDelivered(session.api.request, ids),
    now,
  })
  const generation = createTurn()
  const stopped = createEmitter()
  let unread = 0

  function setUnread(count: number) {
    // An open popup shows the count, too.
    if (count !== unread) popup.refresh()
    unread = count
    deps.onUnreadCount(count)
  }

  const poller = createInboxPoller({
    fetchUnread() {
      void session.ensureMe()
      return fetchUnread()
    },
    intervalMs: deps.config.poll_interval_seconds * 1000,
    timers,
    // Focus mode, speaking hours and voice are the person's own settings, so only messages of their
    // own inbox are announced.
    isOwnInbox,
    // Messages that were read elsewhere, such as in the message centre, are removed from the popup.
    onPage: (page) => popup.keep(({ id }) => !isRead(page, id)),
    onNew,
    onUnreadCount: setUnread,
    onError: (text) => warn(`消息中心轮询失败：${text}`),
  })

  return Object.freeze({
    start: poller.start,
    /**
     * Called when the person starts or stops viewing the client as somebody else. Until their own
     * view is back, the popup is hidden and messages are only counted.
     */
    changeView() {
      generation.next()
      poller.stop()
      voice.dismiss()
      const waiting = popup.model()
      if (!isOwnInbox()) popup.setAside()
      else if (waiting && focusAllows(focus(), now(), waiting.urgent)) popup.show()
    },
    /** Stops polling and clears all data of the person, so that the next person can't see them. */
    stop() {
      generation.next()
      poller.stop()
      poller.reset()
      popup.dismiss()
      voice.reset()
      gate.reset()
      stopped.emit()
      setUnread(0)
    },
    onStop: stopped.on,
    pollNow: poller.pollNow,
    /**
     * Announces the unread messages by voice. Skips the quiet gate: the caller has checked the
     * speaking hours.
     */
    async speakUnreadSummary() {
      if (!isOwnInbox()) return
      const mine = generation.now()
      const { data } = await fetchUnread()
      const items = data?.items.filter((item) => item.unread) ?? []
      if (items.length === 0 || !generation.isCurrent(mine)) return
      // The response lists only the newest unread messages, but counts all of them.
      const total = Math.max(items.length, data?.unread_count ?? 0)
      voice.enqueue(items, localClock(now()), total)
    },
    /** Total number of unread messages, as last passed to `onUnreadCount`. */
    unreadCount: () => unread,
  })
}

export type Notifier = ReturnType<typeof createNotifier>
