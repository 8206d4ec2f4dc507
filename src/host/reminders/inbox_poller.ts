import type { Timers } from '../../core/tools/timers'
import { createTurn } from '../../core/tools/turn'
import { pickAlert } from '../../core/unread_reminder'
import type { UnreadReminder } from '../../core/unread_reminder'
import { errText } from '../base/error_text'
import type { FetchUnread, UnreadPage } from './unread_inbox'

const NOTIFIED_MAX = 2000

/**
 * Returns the unread messages that weren't announced yet, oldest first, and the updated set of
 * announced ids. A full set loses its lowest ids, except those of unread `items`.
 */
export function pickNew(items: readonly UnreadReminder[], notified: ReadonlySet<number>) {
  const unread = new Map(items.filter((item) => item.unread).map((item) => [item.id, item]))
  const fresh = [...unread.values()].filter(({ id }) => !notified.has(id))
  const others = [...notified].filter((id) => !unread.has(id)).sort((a, b) => b - a)
  const capacity = Math.max(0, NOTIFIED_MAX - unread.size)
  return {
    fresh: fresh.sort((a, b) => a.id - b.id),
    notified: new Set([...unread.keys(), ...others.slice(0, capacity)]),
  }
}

export interface InboxPollerDeps {
  readonly fetchUnread: () => ReturnType<FetchUnread>
  readonly intervalMs: number
  readonly timers: Timers
  /** False while the person is unknown or views the client as somebody else. */
  readonly isOwnInbox: () => boolean
  /** Called with each poll's messages of the person's own inbox, before new ones are announced. */
  readonly onPage: (page: UnreadPage) => void
  readonly onNew: (items: readonly UnreadReminder[]) => void
  readonly onUnreadCount: (count: number) => void
  readonly onError: (text: string) => void
}

/** Polls the unread messages and announces each new one once. */
export function createInboxPoller(d: InboxPollerDeps) {
  const generation = createTurn()
  let notified: ReadonlySet<number> = new Set()
  /**
   * Messages with a lower id aren't new, so they aren't announced. The service lists only the
   * newest 50 unread messages, so reading some of them brings up older ones.
   */
  let oldest = 0
  let timer: unknown = null
  let running = false
  let inFlight = false
  /** Whether the last messages weren't announced, as the inbox may not be the person's own. */
  let heldBack = false

  function attempt(what: string, run: () => void) {
    try {
      run()
    } catch (error) {
      d.onError(`${what}${errText(error)}`)
    }
  }

  function announce(page: UnreadPage, unreadCount: number) {
    attempt('未读数显示出错：', () => d.onUnreadCount(unreadCount))
    heldBack = !d.isOwnInbox()
    if (heldBack) return
    attempt('已读提醒收起出错：', () => d.onPage(page))
    const picked = pickNew(page.items, notified)
    notified = picked.notified
    const alerts = pickAlert(picked.fresh.filter(({ id }) => id >= oldest))
    oldest = Math.max(oldest, page.since)
    if (alerts.length > 0) attempt('新提醒处理出错：', () => d.onNew(alerts))
  }

  async function tick() {
    if (!running || inFlight) return
    const mine = generation.now()
    inFlight = true
    const response = await d.fetchUnread().catch(() => null)
    if (!generation.isCurrent(mine)) return
    inFlight = false
    if (response?.status === 401) return stop()
    const unreadCount = response?.data?.unread_count ?? null
    if (!response?.ok) d.onError(response?.error ?? '没有应答')
    else if (!response.data || unreadCount === null) d.onError('消息中心返回格式不对')
    else announce(response.data, unreadCount)
    d.timers.clearTimeout(timer)
    timer = d.timers.setTimeout(() => void tick(), d.intervalMs)
  }

  function stop() {
    generation.next()
    inFlight = false
    running = false
    d.timers.clearTimeout(timer)
    timer = null
  }

  return Object.freeze({
    /** Has no effect while polling, unless held-back reminders can be announced now. */
    start() {
      if (running && !(heldBack && d.isOwnInbox())) return
      running = true
      heldBack = false
      void tick()
    },
    stop,
    reset() {
      generation.next()
      inFlight = false
      heldBack = false
      notified = new Set()
      oldest = 0
    },
    pollNow: tick,
    isRunning: () => running,
  })
}
