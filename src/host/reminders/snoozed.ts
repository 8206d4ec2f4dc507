import type { Timers } from '../../core/tools/timers'
import { createTurn } from '../../core/tools/turn'
import type { PopupItem } from './popup_model'
import { isRead } from './unread_inbox'
import type { FetchUnread } from './unread_inbox'

const MAX_WAIT_MS = 60_000

interface Postponed {
  readonly item: PopupItem
  readonly due: number
}

export interface SnoozedDeps {
  readonly fetchUnread: FetchUnread
  /** False while the person is unknown or views the client as somebody else. */
  readonly isOwnInbox: () => boolean
  /** Called with the reminders that are due and still unread. */
  readonly onDue: (items: readonly PopupItem[]) => void
  readonly timers: Timers
  readonly now: () => number
}

/**
 * Brings snoozed reminders back when they are due, unless they have been read. If the request that
 * checks this fails, it is repeated within a minute.
 */
export function createSnoozed({ fetchUnread, isOwnInbox, onDue, timers, now }: SnoozedDeps) {
  const generation = createTurn()
  let waiting: readonly Postponed[] = []
  let timer: unknown = null

  /** Timers pause while the computer sleeps, so none runs for longer than a minute. */
  function wait() {
    timers.clearTimeout(timer)
    if (waiting.length === 0) return
    const ahead = waiting.map(({ due }) => due - now()).filter((ms) => ms > 0)
    timer = timers.setTimeout(checkDue, Math.min(MAX_WAIT_MS, ...ahead))
  }

  async function checkUnread(due: readonly Postponed[]) {
    const mine = generation.now()
    const items = due.map(({ item }) => item)
    const response = await fetchUnread(Math.max(...items.map(({ id }) => id)) + 1).catch(() => null)
    if (!generation.isCurrent(mine)) return
    const page = isOwnInbox() ? (response?.data ?? null) : null
    const unread = page === null ? [] : items.filter(({ id }) => !isRead(page, id))
    if (page === null) waiting = [...due, ...waiting]
    if (unread.length > 0) onDue(unread)
    wait()
  }

  function checkDue() {
    const time = now()
    const due = isOwnInbox() ? waiting.filter((each) => each.due <= time) : []
    waiting = waiting.filter((each) => !due.includes(each))
    if (due.length > 0) void checkUnread(due)
    wait()
  }

  return Object.freeze({
    add(items: readonly PopupItem[], due: number) {
      waiting = [...waiting, ...items.map((item) => ({ item, due }))]
      wait()
    },
    reset() {
      generation.next()
      waiting = []
      timers.clearTimeout(timer)
    },
    pending: () => waiting.length,
  })
}
