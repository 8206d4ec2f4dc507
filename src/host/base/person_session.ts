import type { AuthState } from '../../shared/records'

/** The part of the session that preferences need: who is signed in. */
export interface PersonSession {
  readonly state: () => Pick<AuthState, 'me'>
}

/** Null without a person, and as long as their record is not there yet. */
export const personNo = (session: PersonSession) => session.state().me?.person_no ?? null
