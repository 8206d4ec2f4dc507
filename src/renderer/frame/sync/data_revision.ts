import type { Timers } from '../../../core/tools/timers'
import { createTurn } from '../../../core/tools/turn'

/** The screens reload at least this often, even if the revision of the data hasn't changed. */
const FALLBACK_MS = 15 * 60_000
/**
 * The longest random delay of a reload after a change. It keeps the clients from all reloading at
 * once.
 */
const SPREAD_MS = 90_000

export interface DataRevisionDeps {
  /** Loads the revision of the service's data; null if that fails. */
  readonly read: () => Promise<string | null>
  readonly refresh: () => void
  readonly now: () => number
  /** A number from 0 up to, but not including, 1. */
  readonly random: () => number
  readonly timers: Timers
}

/** Decides at each poll whether the screens have to reload. */
export function createDataRevision({ read, refresh, now, random, timers }: DataRevisionDeps) {
  const turn = createTurn()
  let known: { readonly rev: string; readonly since: number } | null = null
  let waiting: unknown = null

  function reset() {
    turn.next()
    timers.clearTimeout(waiting)
    waiting = null
    known = null
  }

  function refreshLater() {
    const wait = Math.floor(random() * (SPREAD_MS + 1))
    waiting = timers.setTimeout(() => {
      waiting = null
      refresh()
    }, wait)
  }

  async function poll() {
    if (waiting !== null) return
    const mine = turn.now()
    const rev = await read()
    if (!turn.isCurrent(mine) || waiting !== null) return
    if (rev === null) {
      refresh()
      return
    }
    const before = known
    if (before?.rev === rev && now() - before.since < FALLBACK_MS) return
    known = { rev, since: now() }
    if (before?.rev === rev) refresh()
    else if (before !== null) refreshLater()
  }

  return Object.freeze({ poll, reset })
}
