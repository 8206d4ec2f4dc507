import {
  applyFocusAct,
  DEFAULT_FOCUS,
  focusStateOf,
  isFocusActive,
  parseFocus,
} from '../../core/focus'
import type { FocusAct, FocusPrefs, FocusState } from '../../core/focus'
import type { Timers } from '../../core/tools/timers'
import { createEmitter } from '../base/emitter'
import { createPersonFile } from '../base/person_file'
import { personNo } from '../base/person_session'
import type { PersonSession } from '../base/person_session'
import type { TextFile } from '../base/text_file'

const SUMMARY_DELAY_MS = 5 * 60_000

/** Timers pause during sleep and ignore clock changes, so the focus end is checked each minute. */
const LONGEST_WAIT_MS = 60_000

export interface QuietModeDeps {
  readonly file: TextFile
  readonly timers: Timers
  readonly now: () => number
}

/**
 * Focus mode (专注模式) of the signed-in person, which holds back reminders, and the summary of
 * unread messages after focus has ended.
 */
export function createQuietMode(session: PersonSession, { file, timers, now }: QuietModeDeps) {
  const stored = createPersonFile(file, parseFocus, DEFAULT_FOCUS)
  const changed = createEmitter()
  const summaryDue = createEmitter()
  let endTimer: unknown = null
  /** Set while a focus period is running whose end hasn't been announced yet. */
  let isRunning = false
  let summaryTimer: unknown = null

  /** Returns the settings, with `until` set to null once that time has passed. */
  const asOfNow = (own: FocusPrefs): FocusPrefs =>
    isFocusActive(own, now()) ? own : { ...own, until: null }
  const prefs = () => asOfNow(stored.get(personNo(session)))

  function cancelSummary() {
    timers.clearTimeout(summaryTimer)
    summaryTimer = null
  }

  function planSummary() {
    cancelSummary()
    if (!prefs().summaryAfterFocus) return
    summaryTimer = timers.setTimeout(() => {
      summaryTimer = null
      if (personNo(session) !== null) summaryDue.emit()
    }, SUMMARY_DELAY_MS)
  }

  function awaitEnd() {
    timers.clearTimeout(endTimer)
    const { until } = prefs()
    isRunning = until !== null
    if (until !== null)
      endTimer = timers.setTimeout(checkEnd, Math.min(until - now(), LONGEST_WAIT_MS))
  }

  function checkEnd() {
    awaitEnd()
    if (isRunning) return
    // Stored, because setting the clock back would otherwise start the same focus period again.
    void stored.update(personNo(session), asOfNow)
    planSummary()
    changed.emit()
  }

  const state = (): FocusState => focusStateOf(prefs(), now())

  return Object.freeze({
    prefs,
    state,
    onChange: changed.on,
    /** Emitted five minutes after focus mode has ended, if the person has chosen a summary. */
    onSummaryDue: summaryDue.on,
    /** Returns null if the action is unknown or could not be saved. */
    async act(act: FocusAct | null): Promise<FocusState | null> {
      if (act === null) return null
      const change = (own: FocusPrefs) => applyFocusAct(asOfNow(own), act, now())
      if (!(await stored.update(personNo(session), change))) return null
      const wasRunning = isRunning
      awaitEnd()
      if (isRunning) cancelSummary()
      else if (wasRunning) planSummary()
      changed.emit()
      return state()
    },
    async reset(): Promise<boolean> {
      if (!(await stored.update(personNo(session), () => DEFAULT_FOCUS))) return false
      cancelSummary()
      awaitEnd()
      changed.emit()
      return true
    },
    /** Called after every session change: restarts the timers and cancels a pending summary. */
    refresh() {
      cancelSummary()
      awaitEnd()
      changed.emit()
    },
  })
}
