import {
  DEFAULT_LOCAL_BEHAVIOR,
  localStatusText,
  parseLocalBehavior,
  parseLocalInput,
} from '../../core/local_behavior'
import type { LocalState } from '../../shared/preferences'
import { createPersonFile } from '../base/person_file'
import { personNo } from '../base/person_session'
import type { PersonSession } from '../base/person_session'
import type { WholeFile } from '../base/whole_file'

export interface LocalBehaviorDeps {
  readonly file: WholeFile
  readonly now: () => number
}

/** Where a closed window goes, and when reminders may speak. */
export function createLocalBehavior(session: PersonSession, { file, now }: LocalBehaviorDeps) {
  const stored = createPersonFile(file, parseLocalBehavior, DEFAULT_LOCAL_BEHAVIOR)
  const prefs = () => stored.get(personNo(session))
  const state = (): LocalState => ({ ...prefs(), status: localStatusText(prefs(), now()) })

  return Object.freeze({
    prefs,
    state,
    /** Null when the input is refused or was not stored. */
    setPrefs(raw: unknown): LocalState | null {
      const next = parseLocalInput(raw, prefs())
      return next !== null && stored.set(personNo(session), next) ? state() : null
    },
    reset: () => stored.set(personNo(session), DEFAULT_LOCAL_BEHAVIOR),
    refresh: stored.forget,
  })
}

export type LocalBehaviorKeeper = ReturnType<typeof createLocalBehavior>
