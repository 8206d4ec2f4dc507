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
import type { TextFile } from '../base/text_file'

export interface LocalBehaviorDeps {
  readonly file: TextFile
  readonly now: () => number
}

/** Stores whether closing the window keeps the client in the tray, and the hours for reminders. */
export function createLocalBehavior(session: PersonSession, { file, now }: LocalBehaviorDeps) {
  const stored = createPersonFile(file, parseLocalBehavior, DEFAULT_LOCAL_BEHAVIOR)
  const prefs = () => stored.get(personNo(session))
  const state = (): LocalState => ({ ...prefs(), status: localStatusText(prefs(), now()) })

  return Object.freeze({
    prefs,
    state,
    /** Returns null if the input is invalid or could not be saved. */
    async setPrefs(raw: unknown): Promise<LocalState | null> {
      const done = await stored.update(personNo(session), (own) => parseLocalInput(raw, own))
      return done ? state() : null
    },
    reset: () => stored.update(personNo(session), () => DEFAULT_LOCAL_BEHAVIOR),
  })
}
