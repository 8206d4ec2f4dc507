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
  /** Reads the person's record where the client has none that holds. */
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
  /** The messages that the service sends are certainly the person's own. */
  readonly isOwnInbox: () => boolean
  /** All that are unread, whenever they were counted. */
  readonly tellUnread: (count: number) => void
  readonly warn: (text: string) => void
}

/** The client's main loop: new messages of the signed-in person pop up, count and speak. */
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
    // An open popup tells it too.
    if (count !== unread) popup.refresh()
    unread = count
    deps.tellUnread(count)
  }

  const poller = createInboxPoller({
    fetchUnread() {
      void session.ensureMe()
      return fetchUnread()
    },
    intervalMs: deps.config.poll_interval_seconds * 1000,
    timers,
    // Focus mode, speaking hours and voice are settings of the person.
    isOwnInbox,
    // What was read in the message centre is no longer to be told of.
    onPage: (page) => popup.keep(({ id }) => !isRead(page, id)),
    onNew,
    onUnreadCount: setUnread,
    onError: (text) => warn(`消息中心轮询失败：${text}`),
  })

  return Object.freeze({
    start: poller.start,
    /**
     * The same person, as somebody else or again as themselves: what came for the other view is
     * dropped. Others' reminders are counted only, and one's own come back with one's own view.
     */
    changeView() {
      generation.next()
      poller.stop()
      voice.dismiss()
      const waiting = popup.model()
      if (!isOwnInbox()) popup.setAside()
      else if (waiting && focusAllows(focus(), now(), waiting.urgent)) popup.show()
    },
    /** Forgets everything about the person, so that the next one sees nothing of it. */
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
    /** Reads out what is still unread, past the gate: whoever asks has looked at the hours. */
    async speakUnreadSummary() {
      if (!isOwnInbox()) return
      const mine = generation.now()
      const { data } = await fetchUnread()
      const items = data?.items.filter((item) => item.unread) ?? []
      if (items.length === 0 || !generation.isCurrent(mine)) return
      // There can be more than one page holds.
      const total = Math.max(items.length, data?.unread_count ?? 0)
      voice.enqueue(items, localClock(now()), total)
    },
    /** All unread messages of the person, as the service last counted them. */
    unreadCount: () => unread,
  })
}

export type Notifier = ReturnType<typeof createNotifier>
