/** Usage analytics: reports to the service which pages and tools are used, in small batches. */
import { isGroupKey } from '../../../core/message_groups'
import { systemTimers } from '../../../core/tools/timers'
import type { Timers } from '../../../core/tools/timers'
import type { PageKey } from '../../../shared/records'
import { store } from '../store'
import { api } from './api'

export interface UsageEvent {
  readonly event: string
  readonly page?: PageKey
  readonly props?: Readonly<Record<string, string>>
}

export const appOpen = (): UsageEvent => ({ event: 'app_open' })
const appActive = (): UsageEvent => ({ event: 'app_active' })
export const pageView = (page: PageKey): UsageEvent => ({ event: 'page_view', page })
export const tabView = (tab: string): UsageEvent => ({ event: 'tab_view', props: { tab } })
/** The sites that the service accepts. An unknown site makes it reject the whole batch. */
export type Site = 'fenxi' | 'ribao' | 'order_upload' | 'xuanpin' | 'passport'
export const siteOpen = (site: Site): UsageEvent => ({ event: 'site_open', props: { site } })
export const todoAction = (action: 'postpone' | 'create'): UsageEvent => ({
  event: 'todo_action',
  props: { action },
})
export const suggestSubmit = (): UsageEvent => ({ event: 'suggest_submit' })
/** `category` is a message group or "other"; anything else is left out. */
export const messageOpen = (category: string | null): UsageEvent =>
  category === 'other' || isGroupKey(category)
    ? { event: 'message_open', props: { category } }
    : { event: 'message_open' }

const BATCH_SIZE = 10
const FLUSH_MS = 15_000
const ACTIVE_EVERY_MS = 30 * 60_000

export interface UsageBatcherDeps {
  readonly send: (events: readonly UsageEvent[]) => void
  readonly timers: Timers
}

/** Collects events and sends them ten at a time, or 15 seconds after the first. */
export function createUsageBatcher({ send, timers }: UsageBatcherDeps) {
  let queue: UsageEvent[] = []
  let timer: unknown = null

  function reset() {
    timers.clearTimeout(timer)
    timer = null
    queue = []
  }

  function flush() {
    const events = queue
    reset()
    if (events.length > 0) send(events)
  }

  function track(event: UsageEvent) {
    queue.push(event)
    if (queue.length >= BATCH_SIZE) flush()
    else timer ??= timers.setTimeout(flush, FLUSH_MS)
  }

  return Object.freeze({ track, flush, reset })
}

/**
 * `input` returns true when activity is to be reported: only in the focused window, and at most
 * once in 30 minutes.
 */
export function createActiveWatcher() {
  let reportedAt: number | null = null
  return Object.freeze({
    input(now: number, focused: boolean): boolean {
      if (!focused || (reportedAt !== null && now - reportedAt < ACTIVE_EVERY_MS)) return false
      reportedAt = now
      return true
    },
    reset() {
      reportedAt = null
    },
  })
}

const batcher = createUsageBatcher({
  // A batch that fails is dropped without a message.
  send: (events) => void api.post('/api/analytics/events', { events }).catch(() => undefined),
  timers: systemTimers,
})
const watcher = createActiveWatcher()

export function track(event: UsageEvent) {
  if (store.auth.loggedIn) batcher.track(event)
}

export function noteInput() {
  if (store.auth.loggedIn && watcher.input(performance.now(), document.hasFocus()))
    track(appActive())
}

export const flushUsage = batcher.flush

export function resetUsage() {
  batcher.reset()
  watcher.reset()
}
